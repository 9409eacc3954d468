#include "Core/Screens/Anchors/Anchor.h"
#include "Engine/Container/ContainerContext.h"
#include "Game/Levels/LevelFeatures.h"
#include "Game/Stage/BoardView.h"
#include "Game/Tutorials/CoreTutorialScript.h"
#include "Game/Tutorials/TutorialManager.h"

namespace Game {

class GameBasicsTutorialConfig final : public TutorialScriptConfig {
    DESCRIBED(GameBasicsTutorialConfig)
public:
    int AutoCompleteAfterLevel = 4;  ///< players at this level no longer need it
    std::shared_ptr<TutorialScript> MakeScript(Container& container) const override;
};

/// Teaches tapping, matching and serving in the first levels. It never delays players who know what to do.
class GameBasicsTutorial final : public CoreTutorialScript {
    DESCRIBED(GameBasicsTutorial)
public:
    explicit GameBasicsTutorial(const GameBasicsTutorialConfig* config) : _config(config) {}
    bool CanRun() const override { return _levels->CurrentLevel() < _config->AutoCompleteAfterLevel; }
    std::vector<Step> GetSteps() override {
        return {{"Step1", [this] { return CollectBlocks(); }},
                {"Step2", [this] { return BlockState(); }},
                {"Step3", [this] { return PlayAlone(); }}};
    }

private:
    Task<> CollectBlocks();
    Task<> HideTaskOnceDone();
    Task<> BlockState();
    Task<> PlayAlone();
    static void HideSettingsButton();
    Task<> Begin();
    Task<> PointAtBlocks();
    Task<> WatchMoves();
    bool MoveHandToNextBlock() const;

    const GameBasicsTutorialConfig* _config;
    double _hintDelay = 0;  // seconds without a move until the hand appears
    double _movedAt = 0;
    bool _isPointing = false;
};

DESCRIBE(GameBasicsTutorialConfig) {
    is.A<TutorialScriptConfig>();
    is.Stored<&GameBasicsTutorialConfig::AutoCompleteAfterLevel>("AutoCompleteAfterLevel");
}
DESCRIBE(GameBasicsTutorial) {
    is.A<CoreTutorialScript>();
    is.MadeFrom<const GameBasicsTutorialConfig*>();
}

std::shared_ptr<TutorialScript> GameBasicsTutorialConfig::MakeScript(Container& container) const {
    return container.Make<GameBasicsTutorial>(this);
}

// ---- The levels ----------------------------------------------------------------------------------------------------

static constexpr double HintDelay = 3;
static OverlayPosition BelowHand() { return {"board.hand", {0, -124}}; }
static OverlayPosition AboveTricks() { return {"core.bottom_panel.top", {0, 110}}; }

/// The first level: three blocks of a colour make a dish, and the goal is to clear the board.
Task<> GameBasicsTutorial::CollectBlocks() {
    co_await Begin();
    _overlay->SetSimpleText("tutorial.core.match", BelowHand());
    TrackStep("hard_core_01_01");
    co_await Next(BoardEvent::BLOCK_COLLECTED);
    TrackStep("hard_core_01_02");
    co_await Next(BoardEvent::BLOCK_MERGED);
    _hintDelay = HintDelay;
    _overlay->HideHand();
    _overlay->SetSimpleText("tutorial.core.task", BelowHand());
    HideTaskOnceDone().Forget();
    co_await Next(BoardEvent::BOARD_COMPLETED);
    TrackStep("hard_core_01_03");
    co_await Next(BoardEvent::GAME_COMPLETED);
    _overlay->HideAll();
}

/// Hides the text after the last dish. `BOARD_COMPLETED` is raised later, when all animations have ended.
Task<> GameBasicsTutorial::HideTaskOnceDone() {
    do {
        co_await Next(BoardEvent::BLOCK_MERGED);
    } while (!IsServed(ContainerContext::Get()->Resolve<BoardsManager>().CurrentBoard().Model()));
    _overlay->HideSimpleText();
}

/// The second level has two boards: some blocks are locked at first, and only ordered dishes can be made.
Task<> GameBasicsTutorial::BlockState() {
    co_await Begin();
    _overlay->SetBubbleText("tutorial.core.state", AboveTricks());
    TrackStep("hard_core_02_01");
    co_await Next(BoardEvent::BLOCK_COLLECTED);
    _hintDelay = HintDelay;
    _overlay->HideHand();
    TrackStep("hard_core_02_02");
    co_await Next(BoardEvent::BOARD_COMPLETED);
    TrackStep("hard_core_02_03");
    _overlay->SetBubbleText("tutorial.core.order", AboveTricks());
    TrackStep("hard_core_03_01");
    co_await Next(BoardEvent::BLOCK_COLLECTED);
    TrackStep("hard_core_03_02");
    co_await Next(BoardEvent::BOARD_COMPLETED);
    TrackStep("hard_core_03_03");
    co_await Next(BoardEvent::GAME_COMPLETED);
    _overlay->HideAll();
}

Task<> GameBasicsTutorial::PlayAlone() {
    HideSettingsButton();
    return Next(BoardEvent::GAME_COMPLETED);
}

// ---- The pointing hand ---------------------------------------------------------------------------------------------

/// Hides the settings button, since home is not open yet, and the player has nowhere to go.
void GameBasicsTutorial::HideSettingsButton() {
    if (const BaseSceneAnchor* settings = Current<AnchorManager>().GetAnchor("core.settings.button"))
        settings->Owner().SetActive(false);
}

Task<> GameBasicsTutorial::Begin() {
    HideSettingsButton();
    co_await Frames(2);
    _hintDelay = 0;
    _isPointing = false;
    WatchMoves().Forget();
    PointAtBlocks().Forget();
}

Task<> GameBasicsTutorial::WatchMoves() {
    for (;;) {
        co_await Next(BoardEvent::BLOCK_COLLECTED);
        _movedAt = Current<Loop>().Time();
        _isPointing = false;
        if (_hintDelay > 0) _overlay->HideHand();
    }
}

Task<> GameBasicsTutorial::PointAtBlocks() {
    for (;;) {
        co_await WaitUntil([this] { return !_isPointing && Current<Loop>().Time() - _movedAt >= _hintDelay; });
        _isPointing = MoveHandToNextBlock();
        if (!_isPointing) co_await NextFrame();
    }
}

/// Points at the first free block, row by row from the top, or at the first block on the shelf if there is none.
/// Returns whether it points at a block of the board.
bool GameBasicsTutorial::MoveHandToNextBlock() const {
    BoardController& board = ContainerContext::Get()->Resolve<BoardsManager>().CurrentBoard();
    const auto* view = dynamic_cast<const BoardView*>(board.View());
    for (int y = board.Model().Height() - 1; view && board.IsActive() && y >= 0; --y) {
        for (int x = 0; x < board.Model().Width(); ++x) {
            const BlockView* block = view->BlockAt({x, y});
            if (!block || block->IsLocked() || block->IsMoving()) continue;
            _overlay->SetHandTo(block->Owner());
            return true;
        }
    }
    const BlockView* shelved = view && board.IsActive() ? view->Hand().FirstOnShelf() : nullptr;
    if (shelved)
        _overlay->SetHandTo(shelved->Owner());
    else
        _overlay->HideHand();
    return false;  // no event reports moves from the shelf, so the caller must check again
}

// ---- Interface for other features ----------------------------------------------------------------------------------

class BasicsTutorial final : public Object, public IBasicsTutorial {
    DESCRIBED(BasicsTutorial)
public:
    /// True as soon as the player has won the tutorial's levels, so that an unfinished tutorial never keeps home
    /// closed.
    bool IsCompleted() const override {
        const auto* basics = _config->Find<GameBasicsTutorialConfig>();
        return !basics || _levels->CurrentLevel() >= basics->AutoCompleteAfterLevel || _tutorials->IsCompleted(*basics);
    }
    void Complete() override {
        const auto* basics = _config->Find<GameBasicsTutorialConfig>();
        if (!basics || !_tutorials->IsActive(*basics)) return;
        _tutorials->Complete(*basics);
        _overlay->HideAll();  // removes what the tutorial was showing
    }

private:
    TutorialsConfig* _config = nullptr;
    TutorialManager* _tutorials = nullptr;
    LevelsManager* _levels = nullptr;
    TutorialUIController* _overlay = nullptr;
};
DESCRIBE(BasicsTutorial) {
    is.A<IBasicsTutorial>();
    is.Marked(Service{});
    is.Injected<&BasicsTutorial::_config, &BasicsTutorial::_tutorials, &BasicsTutorial::_levels,
                &BasicsTutorial::_overlay>();
}

}  // namespace Game
