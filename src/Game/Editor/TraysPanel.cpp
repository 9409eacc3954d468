/*
 * Shows the trays of the open board and lets the designer fill them with plates. Refresh reads
 * everything from the model, and edits go back through Editor->Change. The designer first picks a
 * colour or the eraser, which is kept in _food, and then clicks a plate to apply it. Buttons are
 * rebuilt only if the colours or trays differ from those last shown, and their click handles are
 * replaced along with them.
 */
#include "Game/Editor/TraysPanel.h"

#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/SceneExtensions.h"
#include "Engine/Graphics/Layout.h"
#include "Game/Board/BoardRules.h"
#include "Game/Editor/BoardPanels.h"

namespace Game {

DESCRIBE(TraysPage) {
    is.A<EditorPanel>();
    is.Stored<&TraysPage::_min>("Min");
    is.Stored<&TraysPage::_max>("Max");
    is.Stored<&TraysPage::_foods>("Foods");
    is.Stored<&TraysPage::_list>("List");
    is.Stored<&TraysPage::_trays>("Trays");
    is.Stored<&TraysPage::_add>("Add");
}

namespace {

constexpr int MinTraySize = 1, MaxTraySize = 10;

// Returns a reference, so a board without a list of trays needs an empty one that outlives the
// call.
const std::vector<TrayConfig>& TraysOf(const BoardConfig& board) {
    static const std::vector<TrayConfig> none;
    return board.Trays ? *board.Trays : none;
}

}  // namespace

// Counts the blocks of each colour, turns them into whole plates, and subtracts the plates already
// on trays. If a dish took 3 blocks, 10 blocks with 4 plates used would give 10 / 3 - 4 = -1, so
// the result can be negative. A colour that is only on trays is not listed, except for the random
// one.
std::vector<std::pair<BlockType, int>> PlatesLeft(const BoardConfig& board) {
    std::vector<std::pair<BlockType, int>> counts;  // of blocks first, then of plates
    const auto add = [&](BlockType colour, int blocks) {
        const auto entry = std::ranges::find(counts, colour, &std::pair<BlockType, int>::first);
        if (entry == counts.end())
            counts.emplace_back(colour, blocks);
        else
            entry->second += blocks;
    };
    for (const CellConfig& block : board.Blocks) add(block.Type, 1);
    add(BlockType::BlockRandom, 0);  // always listed
    for (const MechanicConfig& mechanic : board.Mechanics) add(BlockType::BlockRandom, mechanic.BlocksCount());
    for (auto& [colour, count] : counts) {
        // Blocks must be divided before plates are subtracted. Blocks left over do not make a
        // plate.
        count /= BlocksForADish;
        for (const TrayConfig& tray : TraysOf(board))
            count -= static_cast<int>(std::ranges::count(tray.Plates, colour));
    }
    return counts;
}

void TraysPage::OnCreated() {
    const auto bind = [this](IntValuePanel& panel, int BoardConfig::* size) {
        _listening.push_back(panel.OnValueChanged.Listen([this, size](int value) {
            // The limits are applied to the value stored in the board, whatever the control has
            // sent.
            Editor->Change([=](BoardConfig& board) { board.*size = std::clamp(value, MinTraySize, MaxTraySize); });
        }));
    };
    bind(*_min, &BoardConfig::TrayMinSize);
    bind(*_max, &BoardConfig::TrayMaxSize);
    _listening.push_back(_add->OnClick.Listen([this] { AddTray(); }));
}

void TraysPage::OnEnabled() {
    // Until a colour is picked again, clicks on plates do nothing.
    _food.reset();
    EditorPanel::OnEnabled();
}

void TraysPage::Refresh() {
    _min->SetValue(Editor->Model()->TrayMinSize);
    _max->SetValue(Editor->Model()->TrayMaxSize);
    ShowFoods();
    ShowTrays();
}

// ---- Colours -------------------------------------------------------------------------------------------------------

void TraysPage::ShowFoods() {
    auto foods = PlatesLeft(*Editor->Model());
    foods.emplace_back(BlockType::None, 0);  // the eraser
    const auto colours = foods | std::views::keys;
    // If only the counts differ, the buttons are kept. A click on one calls this method too, and
    // the button should not be destroyed by its own click.
    if (!std::ranges::equal(colours, _shownFoods)) {
        _shownFoods.assign(colours.begin(), colours.end());
        DestroyChildren(*_foods);
        _foodClicks.clear();
        for (const BlockType colour : _shownFoods) {
            const char* look = colour == BlockType::None ? "editor/food-none" : "editor/food";
            Pick& food = *Instantiate(look, _foods.Get()).Get<Pick>();
            food.SetPicture(PaletteSprite(colour));
            _foodClicks.push_back(food.OnClick().Listen([=, this] {
                _food = colour;
                ShowFoods();
            }));
        }
    }
    // The picked colour may have vanished from the board.
    if (_food && !Contains(_shownFoods, *_food)) _food.reset();
    for (size_t i = 0; i < foods.size(); ++i) {
        const SceneObject& food = *_foods->Children()[i];
        // An empty _food equals no colour, so no button is on. The eraser is BlockType::None,
        // which is not the same as empty.
        food.Get<Pick>()->SetOn(foods[i].first == _food);
        Label& count = *food.Find("Count")->Get<Label>();
        count.Text = std::to_string(foods[i].second);
        count.colour = foods[i].second < 0 ? WrongText : PlainText;
    }
}

// ---- Trays ---------------------------------------------------------------------------------------------------------

void TraysPage::ShowTrays() {
    const std::vector<TrayConfig>& trays = TraysOf(*Editor->Model());
    // Stores the new trays and compares the old ones in one step. The row and plate indexes
    // captured below stay right because any difference rebuilds all rows.
    if (std::exchange(_shownTrays, trays) == trays) return;
    DestroyChildren(*_trays);
    _trayClicks.clear();
    const auto listen = [this](const SceneObject& button, std::function<void()> onClick) {
        _trayClicks.push_back(button.Get<Button>()->OnClick.Listen(std::move(onClick)));
    };
    for (size_t i = 0; i < trays.size(); ++i) {
        const SceneObject& row = Instantiate("editor/tray", _trays.Get());
        row.Find("Number")->Get<Label>()->Text = std::to_string(i);
        listen(*row.Find("Remove"),
               [=, this] { ChangeTrays([i](auto& all) { all.erase(all.begin() + static_cast<std::ptrdiff_t>(i)); }); });
        SceneObject* plates = row.Find("Plates");
        for (const BlockType colour : trays[i].Plates) {
            const SceneObject& plate = Instantiate("editor/plate", plates);
            plate.Find("Picture")->Get<Image>()->sprite = Current<Assets>().Load<const Sprite>(PaletteSprite(colour));
        }
        if (!trays[i].Plates.empty())
            plates->Children().back()->Get<LayoutElement>()->MinSize.reset();  // the last one is not overlapped
        // Comes after the plates, so its index equals their number. In a tray with 3 plates, these
        // have the indexes 0 to 2, and a click on index 3 adds one.
        Instantiate("editor/plate-add", plates);
        for (size_t index = 0; index < plates->Children().size(); ++index)
            listen(*plates->Children()[index], [=, this] { OnPlateClicked(i, index); });
    }
}

void TraysPage::ChangeTrays(const std::function<void(std::vector<TrayConfig>&)>& change) {
    Editor->Change([&](BoardConfig& board) {
        // A board may have no list yet, so the first change creates it.
        if (!board.Trays) board.Trays.emplace();
        change(*board.Trays);
    });
}

void TraysPage::AddTray() {
    ChangeTrays([](auto& trays) { trays.emplace_back(); });
    // The layout is brought up to date first, as Show depends on where the button is now.
    Current<Layouts>().Run();
    _list->Show(_add->Owner());
}

/// Changes or erases a plate. The index after the last plate adds one.
void TraysPage::OnPlateClicked(size_t tray, size_t index) {
    if (!_food) return;
    ChangeTrays([&](auto& trays) {
        auto& plates = trays[tray].Plates;
        const auto plate = plates.begin() + static_cast<std::ptrdiff_t>(index);
        // A colour replaces the plate or is added at the end. The eraser removes the plate, which
        // moves later ones forward, and has no effect at the end.
        if (*_food != BlockType::None) {
            if (plate == plates.end())
                plates.push_back(*_food);
            else
                *plate = *_food;
        } else if (plate != plates.end()) {
            plates.erase(plate);
        }
    });
}

}  // namespace Game
