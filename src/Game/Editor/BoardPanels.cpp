/*
 * Implements the panels of the level editor, from the board view and the palettes to the level
 * settings and messages. Input goes from the pointer and the widgets to the shared Editor, which
 * holds the model; Refresh() reads the model back and updates what a panel shows. A palette writes
 * the shared brush, while the board view just reports cells and decors and leaves their meaning to
 * the Editor. What the panels keep themselves is short-lived: a stroke or drag, the pictures of a
 * palette, the slots of the chosen colours.
 */
#include "Game/Editor/BoardPanels.h"

#include <fmt/format.h>

#include <cmath>
#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/SceneExtensions.h"
#include "Engine/Input/Input.h"
#include "Engine/Scene/Scene.h"
#include "Game/Editor/BoardEdits.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(LevelEditorBoardView) {
    is.A<EditorPanel>();
    is.Stored<&LevelEditorBoardView::_cells>("Cells");
    is.Stored<&LevelEditorBoardView::_walls>("Walls");
    is.Stored<&LevelEditorBoardView::_ground>("Ground");
    is.Stored<&LevelEditorBoardView::_floor>("Floor");
    is.Stored<&LevelEditorBoardView::_lines>("Lines");
    is.Stored<&LevelEditorBoardView::_border>("Border");
    is.Stored<&LevelEditorBoardView::_blocks>("Blocks");
    is.Stored<&LevelEditorBoardView::_mechanics>("Mechanics");
    is.Stored<&LevelEditorBoardView::_decors>("Decors");
    is.Stored<&LevelEditorBoardView::_mark>("Mark");
}
DESCRIBE(Palette) {
    is.A<EditorPanel>();
    is.Stored<&Palette::_mode>("Mode");
}
DESCRIBE(SelectionPanel) {
    is.A<EditorPanel>();
    is.Stored<&SelectionPanel::_tunnel>("Tunnel");
    is.Stored<&SelectionPanel::_tunnelSize>("TunnelSize");
    is.Stored<&SelectionPanel::_metals>("Metals");
    is.Stored<&SelectionPanel::_decor>("Decor");
    is.Stored<&SelectionPanel::_decorScale>("DecorScale");
}
DESCRIBE(LevelInfoPanel) {
    is.A<EditorPanel>();
    is.Stored<&LevelInfoPanel::_text>("Text");
    is.Stored<&LevelInfoPanel::_rows>("Rows");
}
DESCRIBE(EditorBar) {
    is.A<EditorPanel>();
    is.Stored<&EditorBar::_undo>("Undo");
    is.Stored<&EditorBar::_redo>("Redo");
    is.Stored<&EditorBar::_play>("Play");
    is.Stored<&EditorBar::_bot>("Bot");
    is.Stored<&EditorBar::_name>("Name");
    is.Stored<&EditorBar::_cell>("Cell");
    is.Stored<&EditorBar::_desk>("Desk");
    is.Stored<&EditorBar::_player>("Player");
}
DESCRIBE(LevelPage) {
    is.A<EditorPanel>();
    is.Stored<&LevelPage::_columns>("Columns");
    is.Stored<&LevelPage::_rows>("Rows");
    is.Stored<&LevelPage::_hand>("Hand");
    is.Stored<&LevelPage::_colours>("Colours");
    is.Stored<&LevelPage::_showsUi>("ShowsUi");
    is.Stored<&LevelPage::_isPlain>("IsPlain");
    is.Stored<&LevelPage::_isHard>("IsHard");
    is.Stored<&LevelPage::_hardRow>("HardRow");
}
DESCRIBE(EditorMessages) {
    is.A<EditorPanel>();
    is.Stored<&EditorMessages::_slip>("Slip");
    is.Stored<&EditorMessages::_question>("Question");
    is.Stored<&EditorMessages::_yes>("Yes");
    is.Stored<&EditorMessages::_no>("No");
    is.Stored<&EditorMessages::_message>("Message");
}

namespace {

constexpr const char* EraserPicture = "art/editor/none";
constexpr int MinHandSize = 3, MaxHandSize = 50;
constexpr float MinDecorScale = 0.1f, MaxDecorScale = 20;
// The order links the metals to their picks: SelectionPanel creates the picks in this order and
// later finds them by the same index.
constexpr std::array Metals{LockMechanicType::Bronze, LockMechanicType::Silver, LockMechanicType::Gold};

}  // namespace

std::string PaletteSprite(BlockType type) {
    if (type == BlockType::None) return EraserPicture;
    return type == BlockType::BlockRandom ? "art/editor/random" : PictureOf(type);
}

/// Uses the pictures of the board, except for scoops, which cover three cells there, and rubber, which joins several.
std::string PaletteSprite(MechanicType type) {
    if (type == MechanicType::None) return EraserPicture;
    if (type == MechanicType::Rubber) return "art/editor/rubber";
    // Uses the default durability of a config, so that the palette shows the mechanic as
    // PutMechanic() would add it.
    const std::string picture = PictureOf({.Type = type, .Durability = MechanicConfig().Durability});
    // Keeps the file name with its slash and replaces the folder: "art/stage/x" would become
    // "art/editor/x".
    return IsScoop(type) ? "art/editor" + picture.substr(picture.rfind('/')) : picture;
}

std::string PaletteSprite(DecorType type) {
    // The pictures are numbered from 1 with two digits, so the value 4 gives "decor-05".
    return type == DecorType::None ? EraserPicture : fmt::format("art/stage/decor-{:02}", static_cast<int>(type) + 1);
}

// ---- The board -----------------------------------------------------------------------------------------------------

void LevelEditorBoardView::OnCreated() {
    // The position in `Corners` equals the number in the picture's name, so the pieces must be
    // loaded in this order.
    for (int piece = 0; piece < 16; ++piece)
        _floor->Corners.push_back(Current<Assets>().Load<const Sprite>(fmt::format("art/stage/ground-{}", piece)));
    std::vector<BlockType> types = BoardConfig::BaseBlocks();
    types.push_back(BlockType::BlockRandom);
    // Each type gets its own layer with a single tile. Refresh() finds the layers by type and
    // skips blocks whose type has none.
    for (const BlockType type : types) {
        auto& layer = GetScene().Create(NameOf(type), _blocks.Get()).Add<TileLayer>();
        layer.Tile = Current<Assets>().Load<const Sprite>(PaletteSprite(type));
        _blockLayers[type] = &layer;
    }
}

/// Scales the grid to fit the available area, without exceeding the standard size of a cell.
void LevelEditorBoardView::Fit(GridPoint size) {
    constexpr float MaxCellSize = 72, Border = 1;
    const Vector2 cells{static_cast<float>(size.x), static_cast<float>(size.y)}, room = GetTransform().Size();
    // In an area of 720 x 900, a grid of 8 x 10 cells could have cells of 90, but is limited to
    // 72; one of 20 x 10 cells gets min(72, 36, 90) = 36.
    const float cell = std::min({MaxCellSize, room.x / cells.x, room.y / cells.y});
    _cells->GetTransform().SetLocalScale(cell);
    // Shifts the grid by half its scaled size to centre it: 8 x 10 cells of 72 move by (-288,
    // -360).
    _cells->GetTransform().SetLocalPosition(cells * cell / -2);
    _ground->GetTransform().SetSize(cells);
    // The border adds one cell on both sides, so 8 x 10 cells get a border of 10 x 12.
    _border->Size = cells + Vector2{Border, Border} * 2;
    _border->GetTransform().SetLocalPosition(cells / 2);
}

// Redraws the whole board from the model instead of tracking changes, so an edit, an undo and
// another board are handled alike.
void LevelEditorBoardView::Refresh() {
    const BoardConfig& model = *Editor->Model();
    const GridPoint size = model.LayoutSize;
    Fit(size);
    for (TileLayer* layer : {_walls.Get(), _floor.Get(), _lines.Get()}) layer->Clear();
    for (const auto& [type, layer] : _blockLayers) layer->Clear();
    for (int x = 0; x < size.x; ++x) {
        for (int y = 0; y < size.y; ++y) {
            // Walls and lines are painted on the whole grid; the open cells also get a floor in
            // the next loop.
            _walls->Paint(x, y);
            _lines->Paint(x, y);
        }
    }
    for (const GridPoint cell : model.Layout) {
        if (!IsOnGrid(model, cell)) continue;
        _floor->Paint(cell.x, cell.y);
        if (cell.y == size.y - 1) _floor->Paint(cell.x, size.y);  // continues the exit beyond the grid
    }
    for (const CellConfig& block : model.Blocks) {
        const auto layer = _blockLayers.find(block.Type);
        // Blocks outside the grid or on walls stay in the model, but are not drawn.
        if (layer != _blockLayers.end() && IsOnGrid(model, block.Position) && !model.HasWall(block.Position))
            layer->second->Paint(block.Position.x, block.Position.y);
    }
    DestroyChildren(*_mechanics);
    for (const MechanicConfig& mechanic : model.Mechanics) ShowMechanic(mechanic);
    // A stroke of the brush may go on, since it holds no index into the model.
    if (_dragged) StopDrawing();  // the dragged decor may have been removed
    ShowDecors();
    const auto& chosen = Editor->LastCell();
    // The last cell may lie outside the grid, for instance after a resize, and then gets no mark.
    const bool isMarked = chosen && Editor->IsSelected(*chosen) && IsOnGrid(model, *chosen);
    _mark->SetActive(isMarked);
    if (isMarked)
        _mark->GetTransform().SetLocalPosition(
            {static_cast<float>(chosen->x) + 0.5f, static_cast<float>(chosen->y) + 0.5f});
}

/// Shows a mechanic as in the game, except that boxes reveal their block, and that each block has its own rubber band.
void LevelEditorBoardView::ShowMechanic(const MechanicConfig& mechanic) {
    // A scoop is stored once per covered cell. Only the entry in its main cell draws it, or else
    // its pictures would pile up.
    if (IsScoop(mechanic.Type) && mechanic.Position != mechanic.MainCellPosition) return;
    const Vector2 centre{static_cast<float>(mechanic.Position.x) + 0.5f,
                         static_cast<float>(mechanic.Position.y) + 0.5f};
    if (mechanic.Type == MechanicType::Box || mechanic.Type == MechanicType::Rubber) {
        AddPicture(*_mechanics, mechanic.Type == MechanicType::Box ? "art/editor/box" : "art/editor/rubber", centre);
        return;
    }
    // Only the length of the list of blocks has a meaning here: its elements are default values,
    // as many as the mechanic has blocks.
    const MechanicModel model{.Type = mechanic.Type,
                              .Position = mechanic.Position,
                              .Main = mechanic.MainCellPosition,
                              .LockType = mechanic.LockType,
                              .Durability = mechanic.Durability,
                              .Blocks = std::vector<BlockType>(static_cast<size_t>(mechanic.BlocksCount()))};
    MechanicView::Create(model, *_mechanics).GetTransform().SetLocalPosition(centre);
}

void LevelEditorBoardView::ShowDecors() {
    DestroyChildren(*_decors);
    for (const DecorConfig& decor : Editor->Model()->Decors) {
        // Skipped decors leave no child behind, so the index of a picture can be lower than that
        // of its decor. Continue() allows for this.
        if (decor.Type == DecorType::None) continue;
        AddPicture(*_decors, PaletteSprite(decor.Type), {decor.Position[0], decor.Position[1]},
                   BoardScale * decor.Scale);
    }
}

Vector2 LevelEditorBoardView::ToCells(Vector2 screenPoint) const {
    // The event serves just to convert the point to the space of `_cells`, where one unit is one
    // cell.
    return PointerEvent{.position = screenPoint}.PositionOn(*_cells);
}

/// Returns the index of the topmost decor at this point. Later decors are drawn above earlier ones.
std::optional<size_t> LevelEditorBoardView::DecorAt(Vector2 point) const {
    const auto& decors = Editor->Model()->Decors;
    // The index is tested before it is decreased, so it runs from the last decor down to 0, and an
    // empty list ends the loop at once.
    for (size_t i = decors.size(); i-- > 0;) {
        if (decors[i].Type == DecorType::None) continue;
        const auto picture = Current<Assets>().Load<const Sprite>(PaletteSprite(decors[i].Type));
        // Applies the same scale as ShowDecors(), so that the area that reacts matches the
        // picture. The position is the centre, hence the half size below.
        const Vector2 size = picture->size / PixelsPerUnit * (BoardScale * decors[i].Scale);
        if (Rect{Vector2{decors[i].Position[0], decors[i].Position[1]} - size / 2, size}.Contains(point)) return i;
    }
    return std::nullopt;
}

namespace {

GridPoint CellOf(Vector2 point) {
    // A plain cast would round towards zero and take a point at x = -0.3 for column 0, although it
    // lies outside the grid in column -1.
    return {static_cast<int>(std::floor(point.x)), static_cast<int>(std::floor(point.y))};
}

}  // namespace

void LevelEditorBoardView::Begin(Vector2 screenPoint, bool erases) {
    const Vector2 point = ToCells(screenPoint);
    _lastCell = CellOf(point);
    _isDrawing = true;
    _erases = erases;
    if (Editor->Mode() != EditorSign::Decors) return Editor->OnPointerDown(_lastCell, erases);
    const auto decor = DecorAt(point);
    // Decors are not drawn in strokes. Drawing stays off unless a decor is grabbed below, so
    // moving the pointer after adding or erasing one has no effect.
    _isDrawing = false;
    if (!decor) {
        if (!erases) Editor->AddDecor({point.x, point.y, 0});
        return;
    }
    Editor->OnDecorClicked(*decor, erases);
    // The click may also leave nothing selected, and then there is nothing to drag.
    if (erases || !Editor->SelectedDecor()) return;
    const auto& position = Editor->SelectedDecor()->Position;
    // Set only after the click has been handled, since a refresh during OnDecorClicked() would end
    // the drag at once.
    _dragged = decor;
    // Keeps the distance from the pointer to the centre, or else the decor would jump to the
    // pointer. A decor at (5, 5) that is grabbed at (4.5, 5.2) has the grip (0.5, -0.2).
    _grip = Vector2{position[0], position[1]} - point;
    _isDrawing = true;
}

void LevelEditorBoardView::OnUpdate() {
    const Input& input = Current<Input>();
    constexpr auto EraserButton = Input::Key::RightButton;
    // Erasing begins only if the board itself is the target under the pointer, and not something
    // that covers it.
    if (input.WentDown(EraserButton) && Current<Input>().TargetAt(input.PointerPosition()) == &Owner())
        Begin(input.PointerPosition(), true);
    if (!_isDrawing) return;
    Continue();
    // An erasing stroke watches its own button here, after the latest movement has been drawn.
    if (_erases && !input.IsDown(EraserButton)) End();
}

void LevelEditorBoardView::OnPointerUp(const PointerEvent&) {
    if (!_isDrawing) return;
    // The pointer may have moved since the last update, so the rest of the way is drawn before the
    // stroke ends.
    Continue();
    End();
}

void LevelEditorBoardView::OnDisabled() {
    // Drops a drag without applying it: the model still has the old position, as only End() writes
    // the new one.
    StopDrawing();
    EditorPanel::OnDisabled();
}

void LevelEditorBoardView::StopDrawing() {
    _isDrawing = false;
    _dragged.reset();
}

/// Moves the dragged decor, or else draws on all cells since the last position, so that fast movements leave no gaps.
void LevelEditorBoardView::Continue() {
    const Vector2 point = ToCells(Current<Input>().PointerPosition());
    if (_dragged) {
        // Pictures exist only for decors that are not None, so the visible decors before the
        // dragged one are counted. If decor 1 of three is None, decor 2 has the picture 1.
        const size_t picture = static_cast<size_t>(
            std::ranges::count_if(Editor->Model()->Decors | std::views::take(*_dragged),
                                  [](const DecorConfig& earlier) { return earlier.Type != DecorType::None; }));
        // Moves just the picture. The model is updated once, in End(), rather than with every
        // movement.
        _decors->Children()[picture]->GetTransform().SetLocalPosition(point + _grip);
        return;
    }
    const GridPoint from = std::exchange(_lastCell, CellOf(point));
    const int x = _lastCell.x - from.x, y = _lastCell.y - from.y, steps = std::max(std::abs(x), std::abs(y));
    // Starts at 1, because the previous cell has already been drawn. If the pointer is still in
    // the same cell, `steps` is 0 and nothing is drawn, nor is there a division by 0.
    for (int i = 1; i <= steps; ++i) {
        const auto partOf = [=](int distance) {
            // From (2, 2) to (6, 4) there are four steps: (3, 3), (4, 3), (5, 4) and (6, 4). The
            // longer side advances by one cell at a time, while the shorter one is rounded, with
            // halves away from zero.
            return static_cast<int>(std::lround(static_cast<double>(distance) * i / steps));
        };
        Editor->OnPointerDown(from + GridPoint{partOf(x), partOf(y)}, _erases);
    }
}

void LevelEditorBoardView::End() {
    // The index is saved first, as StopDrawing() resets it. The drag is thus over before the model
    // changes.
    const auto decor = _dragged;
    StopDrawing();
    if (!decor) return;
    const Vector2 position = ToCells(Current<Input>().PointerPosition()) + _grip;
    const auto& old = Editor->Model()->Decors[*decor].Position;
    // A click that merely selects a decor must not count as a move, so shifts up to a hundredth of
    // a cell are ignored.
    if ((position - Vector2{old[0], old[1]}).Length() > 0.01f)
        Editor->UpdateDecorPosition(*decor, {position.x, position.y, 0});
}

// ---- Palettes and selection ----------------------------------------------------------------------------------------

std::vector<Palette::Choice> Palette::Choices() const {
    std::vector<Choice> choices;
    const Brush& current = Editor->Brush;
    // Uses one pointer to a member both to compare the present brush and to set it later. The
    // setter holds copies, since it is called by clicks after this method has returned.
    const auto add = [&]<class T>(T Brush::* member, T value) {
        choices.push_back(
            {PaletteSprite(value), current.*member == value, [=](Brush& brush) { brush.*member = value; }});
    };
    switch (_mode) {
        case EditorSign::Walls:
            return {{"art/editor/wall", current.AddsWalls, [](Brush& brush) { brush.AddsWalls = true; }},
                    {EraserPicture, !current.AddsWalls, [](Brush& brush) { brush.AddsWalls = false; }}};
        case EditorSign::Blocks:
            // Only the colours of this level are offered, so a change of its colours also changes
            // the palette.
            for (const BlockType colour : Editor->Model()->LevelBlocks) add(&Brush::Block, colour);
            add(&Brush::Block, BlockType::BlockRandom);
            add(&Brush::Block, BlockType::None);
            return choices;
        case EditorSign::Mechanics:
            for (const MechanicType type : AllMechanics()) {
                if (type == MechanicType::ScoopDown) choices.push_back({});  // a gap, so that scoops begin a new row
                add(&Brush::Mechanic, type);
            }
            add(&Brush::Mechanic, MechanicType::None);
            return choices;
        default:
            // Includes None, which comes last and shows the eraser.
            for (int type = 0; type <= static_cast<int>(DecorType::None); ++type)
                add(&Brush::Decor, static_cast<DecorType>(type));
            return choices;
    }
}

void Palette::Refresh() {
    const std::vector<Choice> choices = Choices();
    std::vector<std::string> pictures;
    for (const Choice& choice : choices) pictures.push_back(choice.Picture);
    // The picks are created again only if the pictures differ. A click on a pick calls Refresh()
    // itself, and would otherwise destroy the pick that is handling it. Equal pictures are taken
    // for equal choices, so the old listeners remain in use.
    if (std::exchange(_pictures, pictures) != pictures) {
        DestroyChildren(Owner());
        _picks.clear();
        _clicks.clear();
        for (size_t i = 0; i < choices.size(); ++i) {
            if (choices[i].Picture.empty()) {
                GetScene().Create("Gap", &Owner()).GetTransform().UseRect();
                // An empty entry for the gap keeps the indices of `_picks` and `choices` the same.
                _picks.emplace_back();
                continue;
            }
            _picks.push_back(Instantiate("editor/pick", &Owner()).Get<Pick>());
            _picks[i]->SetPicture(choices[i].Picture);
            // The listener needs its own copy of the setter, because `choices` ends with this
            // method.
            _clicks.push_back(_picks[i]->OnClick().Listen([this, choose = choices[i].Choose] {
                choose(Editor->Brush);
                Refresh();
            }));
        }
    }
    for (size_t i = 0; i < choices.size(); ++i) {
        if (_picks[i]) _picks[i]->SetOn(choices[i].IsOn);
    }
}

void SelectionPanel::OnCreated() {
    // A panel can have the controls for mechanics, those for decors, or both. `_tunnelSize` stands
    // for its whole group here, as `_tunnel` does in Refresh(), so the references of a group must
    // be set together.
    if (_tunnelSize) {
        _listening.push_back(_tunnelSize->OnValueChanged.Listen([this](int size) {
            Editor->ChangeSelected(
                [=](MechanicConfig& tunnel) { tunnel.Size = std::clamp(size, 1, MaxBlocksInTunnel); });
        }));
        for (const LockMechanicType metal : Metals) {
            auto& pick = *Instantiate("editor/pick", _metals.Get()).Get<Pick>();
            _listening.push_back(pick.OnClick().Listen(
                [=, this] { Editor->ChangeSelected([=](MechanicConfig& mechanic) { mechanic.LockType = metal; }); }));
        }
    }
    if (_decorScale) {
        _listening.push_back(_decorScale->OnValueChanged.Listen(
            [this](float scale) { Editor->UpdateDecorScale(std::clamp(scale, MinDecorScale, MaxDecorScale)); }));
    }
}

void SelectionPanel::Refresh() {
    const MechanicConfig* mechanic = Editor->SelectedMechanic();
    if (_tunnel) {
        _tunnel->SetActive(mechanic && IsTunnel(mechanic->Type));
        if (mechanic) _tunnelSize->SetValue(mechanic->Size);
        const bool hasMetal = mechanic && (mechanic->Type == MechanicType::Lock || mechanic->Type == MechanicType::Key);
        _metals->SetActive(hasMetal);
        // The condition includes `hasMetal`, because the body reads the mechanic, which is null if
        // none is selected.
        for (size_t i = 0; hasMetal && i < Metals.size(); ++i) {
            Pick& pick = *_metals->Children()[i]->Get<Pick>();
            // The picture depends on whether a lock or a key is selected, so it is set here and
            // not when the pick is created.
            pick.SetPicture(PictureOf({.Type = mechanic->Type, .LockType = Metals[i]}));
            pick.SetOn(mechanic->LockType == Metals[i]);
        }
    }
    if (_decor) {
        const DecorConfig* decor = Editor->SelectedDecor();
        _decor->SetActive(decor);
        if (decor) _decorScale->SetValue(decor->Scale);
    }
}

// ---- Information and controls --------------------------------------------------------------------------------------

void LevelInfoPanel::Refresh() {
    const BoardConfig& model = *Editor->Model();
    const auto& findings = Editor->Findings();
    // The layout may list cells outside the grid, which are not counted.
    const auto inPlay = std::ranges::count_if(model.Layout, [&](GridPoint cell) { return IsOnGrid(model, cell); });
    _text->Text =
        fmt::format("Size: {}x{}\nBlocks: {}/{}", model.LayoutSize.x, model.LayoutSize.y, model.BlocksCount(), inPlay);
    _text->colour = findings.empty() ? PlainText : WrongText;
    DestroyChildren(*_rows);
    for (const LevelValidationError& finding : findings) {
        // A finding without a type has no picture to show, so it becomes another line of the text,
        // which was set anew above.
        if (!finding.Type) {
            _text->Text += "\n" + finding.Message;
            continue;
        }
        SceneObject& row = Instantiate("editor/finding", _rows.Get());
        row.Find("Picture")->Get<Image>()->sprite = Current<Assets>().Load<const Sprite>(PaletteSprite(*finding.Type));
        row.Find("Text")->Get<Label>()->Text = finding.Message;
    }
}

void EditorBar::OnCreated() {
    _clicks.push_back(_undo->OnClick.Listen([this] { Editor->Undo(); }));
    _clicks.push_back(_redo->OnClick.Listen([this] { Editor->Redo(); }));
    _clicks.push_back(_play->OnClick.Listen([this] { Editor->Play(false); }));
    _clicks.push_back(_bot->OnClick.Listen([this] { Editor->Play(true); }));
    _clicks.push_back(_player->OnPlaying.Listen([this](bool isPlaying) {
        if (_desk) _desk->SetActive(!isPlaying);
    }));
    // Gives the Editor a way to play a board without knowing the player. The callback uses this
    // bar, so the bar must exist whenever the Editor calls it.
    Editor->Player = [this](BoardConfig board, bool isBot, CancelToken token) {
        // Passed on at each start, so that the latest settings from the level page apply.
        _player->View = Editor->ViewSettings;
        return _player->Play(std::move(board), isBot, Editor->BotSettings, std::move(token));
    };
}

void EditorBar::Refresh() {
    const BoardConfig& model = *Editor->Model();
    _undo->Owner().SetActive(Editor->UndoAvailable());
    _redo->Owner().SetActive(Editor->RedoAvailable());
    ShowName(*_name, fmt::format("{} / {}", model.GroupID.value_or(""), model.LevelID.value_or("new")));
    const auto& cell = Editor->LastCell();
    _cell->Text = cell ? fmt::format("{}, {}", cell->x, cell->y) : "";
}

// ---- Level settings ------------------------------------------------------------------------------------------------

void ColourSet::Flip(BlockType colour) {
    // A colour that is turned off leaves a free slot, and the next one that is turned on takes it,
    // while the others keep their places. From A, B, C, turning B off and on again restores A, B,
    // C, and turning on D instead gives A, D, C. This matters because HaveEqualRules() compares
    // the colours in order.
    const auto slot = std::ranges::find(_slots, colour);
    if (slot != _slots.end()) {
        *slot = BlockType::None;
        _freeSlots.push_back(static_cast<size_t>(slot - _slots.begin()));
    } else if (_freeSlots.empty()) {
        _slots.push_back(colour);
    } else {
        // The slot that was freed last is filled first.
        _slots[_freeSlots.back()] = colour;
        _freeSlots.pop_back();
    }
}

std::vector<BlockType> ColourSet::Colours() const {
    std::vector<BlockType> colours = _slots;
    // Free slots are a matter of this class and must not reach the board.
    std::erase(colours, BlockType::None);
    return colours;
}

void LevelPage::OnCreated() {
    // Serves both fields, so it ignores the reported value and reads the two sides itself.
    const auto resize = [this](int) { Editor->ResizeLayout(_columns->Value(), _rows->Value()); };
    _listening.push_back(_columns->OnValueChanged.Listen(resize));
    _listening.push_back(_rows->OnValueChanged.Listen(resize));
    _listening.push_back(_hand->OnValueChanged.Listen([this](int size) {
        Editor->Change([=](BoardConfig& board) { board.HandSize = std::clamp(size, MinHandSize, MaxHandSize); });
    }));
    for (const BlockType colour : BoardConfig::BaseBlocks()) {
        _picks.push_back(Instantiate("editor/pick", _colours.Get()).Get<Pick>());
        _picks.back()->SetPicture(PaletteSprite(colour));
        _listening.push_back(_picks.back()->OnClick().Listen([this, colour] {
            // The slots change first and the board takes its colours from them, so Refresh() finds
            // the two equal and keeps the free slots.
            _chosen.Flip(colour);
            Editor->Change([this](BoardConfig& board) { board.LevelBlocks = _chosen.Colours(); });
        }));
    }
    const auto bind = [this](Toggle& toggle, bool EditorViewSettings::* member) {
        // The toggle gets its state before the listener is added, so this does not count as a
        // change.
        toggle.SetSilently(Editor->ViewSettings.*member);
        _listening.push_back(toggle.OnChanged.Listen([this, member](bool isOn) {
            Editor->ViewSettings.*member = isOn;
            // These settings are not part of the board, so the change bypasses Editor->Change()
            // and this page refreshes itself.
            Refresh();
        }));
    };
    bind(*_showsUi, &EditorViewSettings::ShowUi);
    bind(*_isPlain, &EditorViewSettings::UseSolidColorBackground);
    bind(*_isHard, &EditorViewSettings::UseHardLevelView);
}

void LevelPage::OnEnabled() {
    // The page can be enabled while there is no board yet, and the model is null then.
    if (Editor->Model()) _chosen = ColourSet(Editor->Model()->LevelBlocks);
    EditorPanel::OnEnabled();
}

void LevelPage::Refresh() {
    const BoardConfig& model = *Editor->Model();
    if (_chosen.Colours() != model.LevelBlocks) _chosen = ColourSet(model.LevelBlocks);  // another board was opened
    _columns->SetValue(model.LayoutSize.x);
    _rows->SetValue(model.LayoutSize.y);
    _hand->SetValue(model.HandSize);
    // Takes the index of a pick for the value of its colour. BaseBlocks(), which determines the
    // order of the picks, must therefore list the colours by value, beginning with 0.
    for (size_t i = 0; i < _picks.size(); ++i)
        _picks[i]->SetTicked(Contains(model.LevelBlocks, static_cast<BlockType>(i)));
    _hardRow->SetActive(!Editor->ViewSettings.UseSolidColorBackground);
}

// ---- Questions and messages ----------------------------------------------------------------------------------------

void EditorMessages::OnCreated() {
    _listening.push_back(_yes->OnClick.Listen([this] { Editor->Answer(true); }));
    _listening.push_back(_no->OnClick.Listen([this] { Editor->Answer(false); }));
    // Several messages may be shown at the same time, as the listener does not wait for Show() to
    // end.
    _listening.push_back(Editor->OnMessage.Listen(
        [this](const std::string& message, bool isWarning) { Show(message, isWarning).Forget(); }));
}

void EditorMessages::Refresh() {
    // An empty question means that there is nothing to answer.
    _slip->SetActive(!Editor->Question().empty());
    _question->Text = Editor->Question();
}

/// Shows a message for at least four seconds, and until the pointer moves. A designer who does something else while a
/// bot plays can thus still see the result.
Task<> EditorMessages::Show(std::string message, bool isWarning) {
    constexpr double Seconds = 4;
    // Read before the delay, so that a movement during the four seconds counts too, and the
    // message then disappears right after them.
    const Vector2 pointer = Current<Input>().PointerPosition();
    // Overlapping calls share one label. If a second message arrives while the first call waits,
    // the first one later finds 2 instead of its own 1 and leaves the newer message visible.
    const int number = ++_messages;
    _message->Find("Text")->Get<Label>()->Text = message;
    _message->Find("Icon")->SetActive(isWarning);
    // An empty message hides the previous one at once.
    _message->SetActive(!message.empty());
    co_await Delay(Seconds);
    co_await WaitUntil([pointer] { return Current<Input>().PointerPosition() != pointer; });
    if (number == _messages) _message->SetActive(false);
}

}  // namespace Game
