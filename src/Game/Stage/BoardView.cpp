#include "Game/Stage/BoardView.h"

#include <fmt/format.h>

#include "Engine/Assets/Template.h"
#include "Engine/Native/Native.h"
#include "Engine/Scene/Scene.h"
#include "Game/Sounds/SoundManager.h"
#include "Game/Stage/Pictures.h"

namespace Game {

DESCRIBE(BoardView) {
    is.A<Component>();
    is.Stored<&BoardView::_floor>("Floor");
    is.Stored<&BoardView::_blocksContainer>("BlocksContainer");
    is.Stored<&BoardView::_mechanicsContainer>("MechanicsContainer");
    is.Stored<&BoardView::_hand>("Hand");
    is.Stored<&BoardView::_trays>("Trays");
}

void BoardView::Initialize(BoardController& controller, const BoardConfig& config, bool isHard) {
    _controller = std::static_pointer_cast<BoardController>(controller.shared_from_this());
    controller.RegisterView(*this);
    CreateFloor(isHard ? "art/stage/ground-hard" : "art/stage/ground");
    CreateDecors(config.Decors);
    CreateBlocks();
    CreateMechanics();
    _shelf = _hand->OnShelfShown.Listen([this](bool isShown) { _trays->SetRaised(isShown); });
    _hand->SetSize(Model().Hand.Capacity);
    _trays->IsNight = isHard;
    _trays->CreateTrays(Model().Trays, false);
}

void BoardView::OnBlockPressed(BlockView& block) {
    if (IPlayer* player = _controller->Player()) player->OnBlockClicked(block);
}

void BoardView::Release() {
    _controller->DeregisterView();
    Owner().Destroy();
}

// ---- Building ------------------------------------------------------------------------------------------------------

/// The way out runs up behind the counter.
void BoardView::CreateFloor(const std::string& ground) {
    for (int piece = 0; piece < 16; ++piece) {
        _floor->Corners.push_back(Current<Assets>().Load<const Sprite>(fmt::format("{}-{}", ground, piece)));
    }
    const int top = Model().Height() - 1;
    const auto isOpen = [&](int x, int y) { return Model().Contains({x, y}) && !Model().IsWall({x, y}); };
    Model().ForEachCell([&](GridPoint cell) {
        if (!isOpen(cell.x, cell.y)) return;
        _floor->Paint(cell.x, cell.y);
        if (cell.y == top) _floor->Paint(cell.x, top + 1);
    });
    for (int x = 0; x <= Model().Width(); ++x) {  // opens the far end
        const int walls = !isOpen(x - 1, top) * (1 + 8) + !isOpen(x, top) * (2 + 4);
        if (walls == 15) continue;
        SpriteRenderer& threshold = AddPicture(Owner(), fmt::format("{}-{}", ground, walls));
        threshold.SortingOrder = _floor->SortingOrder + 1;
        threshold.GetTransform().SetPosition(_floor->CellCorner(x, top + 2));
    }
}

void BoardView::CreateDecors(const std::vector<DecorConfig>& decors) {
    for (const DecorConfig& decor : decors) {
        if (decor.Type == DecorType::None) continue;
        auto& picture = AddPicture(Owner(), fmt::format("art/stage/decor-{:02}", static_cast<int>(decor.Type) + 1),
                                   {decor.Position[0], decor.Position[1]}, BoardScale * decor.Scale);
        picture.SortingOrder = 26;
    }
}

BlockView& BoardView::MakeBlock(BlockType type, GridPoint cell, bool isLocked, BoardView* board) {
    SceneObject& object = Instantiate("game/block", _blocksContainer.Get());
    auto& block = *object.Get<BlockView>();
    block.SetModel(type, cell, isLocked, board);
    block.PlaceAt(PlaceOf(cell));
    return block;
}

void BoardView::CreateBlocks() {
    _blocks = Core::Grid<Link<BlockView>>(Model().Width(), Model().Height());
    Model().ForEachCell([this](GridPoint cell) {
        if (Model().HasBlock(cell))
            SetBlockAt(cell, &MakeBlock(Model().BlockAt(cell), cell, Model().IsLocked(cell), this));
    });
}

void BoardView::CreateMechanics() {
    _mechanics = Core::Grid<Link<MechanicView>>(Model().Width(), Model().Height());
    _bands.clear();
    Model().ForEachMechanic([this](GridPoint cell) {
        const MechanicModel& mechanic = Model().MechanicAt(cell);
        if (mechanic.Is(MechanicType::Rubber)) return TieRubber(cell);
        if (mechanic.IsScoop() && mechanic.main != cell) return;
        SceneObject& object = GetScene().Create("Mechanic", _mechanicsContainer.Get());
        object.GetTransform().SetPosition(PlaceOf(cell));
        auto& view = object.Add<MechanicView>();
        view.Initialize(mechanic);
        _mechanics.At(cell.x, cell.y) = &view;
    });
}

/// With its neighbours above and to the right, so that each pair has one band.
void BoardView::TieRubber(GridPoint cell) {
    for (const GridPoint step : {GridPoint{1, 0}, GridPoint{0, 1}}) {
        const GridPoint other = cell + step, main = Model().MechanicAt(cell).main;
        if (!Model().Contains(other) || !Model().MechanicAt(other).Is(MechanicType::Rubber) ||
            Model().MechanicAt(other).main != main)
            continue;
        BlockView *from = _blocks.At(cell.x, cell.y).Get(), *to = _blocks.At(other.x, other.y).Get();
        if (!from || !to) continue;
        auto& band = GetScene().Create("Band", _mechanicsContainer.Get()).Add<RubberConnectionView>();
        band.Initialize(*from, *to, (main.x + main.y) % 2 == 0);
        _bands.push_back(&band);
    }
}

void BoardView::RebuildModel() {
    for (SceneObject* container : {_blocksContainer.Get(), _mechanicsContainer.Get()}) {
        const std::vector<std::shared_ptr<SceneObject>> old(container->Children().begin(), container->Children().end());
        for (const auto& object : old) object->Destroy();
    }
    CreateBlocks();
    CreateMechanics();
    _hand->RebuildModel(Model().Hand,
                        [this](BlockType type) -> BlockView& { return MakeBlock(type, {}, false, this); });
    _trays->CreateTrays(Model().Trays, true);
}

Vector2 BoardView::Middle() const {
    const Vector2 lowest = _floor->CellCorner(0, 0), highest = _floor->CellCorner(Model().Width(), Model().Height());
    return (lowest + highest) / 2;
}

// ---- What stands in the way ----------------------------------------------------------------------------------------

void BoardView::BreakRubber(BlockViewLink block) {
    std::erase_if(_bands, [&](const Link<RubberConnectionView>& band) {
        if (!band || !band->Holds(block.Get())) return !band;
        band->Remove();
        return true;
    });
}

Task<> BoardView::PopFromTunnel(GridPoint tunnel, GridPoint cell, int blocksLeft) {
    co_await Delay(0.1);
    if (MechanicView* view = MechanicAt(tunnel)) view->OpenDoor().Forget();
    co_await Delay(0.05);
    ShowTunnel(tunnel, blocksLeft);
    const Link<BlockView> block = &MakeBlock(Model().BlockAt(cell), cell, Model().IsLocked(cell), this);
    SetBlockAt(cell, block.Get());
    block->PlaceAt(PlaceOf(tunnel));
    co_await block->MoveTo(PlaceOf(cell), MoveType::PopFromTunnel);
}

void BoardView::ShowTunnel(GridPoint tunnel, int blocksLeft) {
    if (MechanicView* view = MechanicAt(tunnel)) view->SetSize(blocksLeft);
}

Task<> BoardView::OpenBox(GridPoint box) {
    if (MechanicView* view = MechanicAt(box)) view->Open().Forget();
    co_await Delay(0.1);
    if (!Model().HasBlock(box) || BlockAt(box)) co_return;
    BlockView& block = MakeBlock(Model().BlockAt(box), box, Model().IsLocked(box), this);
    SetBlockAt(box, &block);
    co_await block.Appear();
}

Task<> BoardView::RemoveBox(GridPoint box) { return MechanicAt(box) ? MechanicAt(box)->Open() : Done(); }

void BoardView::ShowIce(GridPoint ice, int durability) {
    if (MechanicView* view = MechanicAt(ice)) view->SetDurability(durability);
}

Task<> BoardView::OpenLocks(std::vector<KeyMatch> matches, std::vector<GridPoint> otherKeys) {
    std::vector<Task<>> animations;
    for (const auto& [key, lock] : matches) {
        if (MechanicView* view = MechanicAt(key)) animations.push_back(view->Fly(PlaceOf(lock)));
    }
    for (const GridPoint key : otherKeys) {
        if (MechanicView* view = MechanicAt(key)) animations.push_back(view->Fade());
    }
    co_await WhenAll(std::exchange(animations, {}));
    for (const KeyMatch& match : matches) {
        if (MechanicView* view = MechanicAt(match.lock)) animations.push_back(view->Open());
    }
    co_await WhenAll(std::move(animations));
}

Task<> BoardView::OpenScoop(GridPoint main) { return MechanicAt(main) ? MechanicAt(main)->Open() : Done(); }

// ---- Effects -------------------------------------------------------------------------------------------------------

Task<> BoardView::ShowFx(std::string picture, float turn) {
    auto& fx = AddPicture(Owner(), picture, {}, 1);
    fx.SortingLayer = "GameplayForeground";
    fx.SortingOrder = 10000;
    fx.SetAlpha(0);
    Transform& place = fx.GetTransform();
    place.SetPosition(Middle());
    place.SetLocalScale(0.5f);
    FadeTo(fx, 0.85f, 0.2f);
    RotateTo(place, turn, 0.9f).Ease(Ease::InOutSine);
    ScaleTo(place, 1.1f, 0.9f);
    co_await Delay(0.65);
    co_await FadeTo(fx, 0, 0.25f);
    fx.Owner().Destroy();
}

Task<> BoardView::ShowReshuffleFx() { return ShowFx("art/stage/fx-swirl", -300); }
Task<> BoardView::ShowMagnetFx() { return ShowFx("art/stage/fx-dots", 60); }
Task<> BoardView::ShowUndoFx() { return ShowFx("art/stage/fx-back", 20); }

void BoardView::PlayFreeSpaceOnHand() { SoundMediator::Notify(AudioType::FreeSpaceOnHand); }

void BoardView::PlayHaptic(Haptic haptic) { Current<Native>().Vibrate(haptic == Haptic::Success ? 0.04f : 0.015f); }

}  // namespace Game
