/*
 * Shows a duel as two towers and a divided bar, in one window for the offer, the running duel and
 * the result. `OnInitialize` draws the scores last seen; once the window is open, `Grow` adds the
 * missing points, marks them as seen and, after a finished duel, calls `ShowResult`. For an offer,
 * `Go` starts the duel through `Search`, and a later press closes the window and starts the core
 * flow. The model's state stays fixed meanwhile, so changes are read from the duel.
 */
#include <algorithm>

#include "Core/Screens/Tooltips/TooltipController.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Assets/Template.h"
#include "Engine/Interface/Image.h"
#include "Engine/Motion/Animator.h"
#include "Engine/Motion/Tween.h"
#include "Game/Duel/Duel.h"
#include "Game/Home/StartFlow.h"

namespace Game {

// ---- Towers --------------------------------------------------------------------------------------------------------

/// A tower with one pancake for each point. The pancakes of high towers are closer together.
class DuelTower final : public Component {
    DESCRIBED(DuelTower)
public:
    /// Shows a number of pancakes, with the distances that they will have when the tower shows the whole score.
    void Show(int count, int score) {
        // With a count of 2 and a score of 5, two pancakes appear at the distances for five, so
        // `Grow` can add three without moving them.
        for (const auto& pancake : _pancakes) pancake->Destroy();
        _pancakes.clear();
        while (std::ssize(_pancakes) < std::min(count, score)) Add(score);
        PlaceButter(score);
    }

    /// Drops further pancakes onto the tower, one after another, until it shows the score. The pauses are shorter for
    /// high scores.
    Task<> Grow(int score, CancelToken token) {
        constexpr double MaxPause = 0.12, MaxSeconds = 2.4;
        // Up to a score of 20 the pause is 0.12 s; a score of 40 gives 2.4 / 40 = 0.06 s. The
        // lower bound of 1 avoids a division by zero.
        const double pause = std::min(MaxPause, MaxSeconds / static_cast<double>(std::max(score, 1)));
        while (std::ssize(_pancakes) < score && !token.IsCanceled()) {
            Transform& pancake = Add(score).GetTransform();
            // `Add` has already put the pancake in its final place, which is read as the target
            // before the pancake is lifted. The fall outlasts the pause, so several can be in the
            // air.
            const Vector2 position = pancake.AnchoredPosition();
            pancake.SetAnchoredPosition({position.x, position.y + 500});
            MoveAnchoredTo(pancake, position, 0.3f).Ease(Ease::InQuad).Then([] { PlayAudio("audio/duel-point"); });
            PlaceButter(score);
            co_await Delay(pause, token);
        }
    }

private:
    static constexpr float Thickness = 39;
    static constexpr int MaxHeight = 12;  // in pancakes; if towers were higher, their flags would cover the score

    static float HeightOf(int number, int score) {
        // Above 12 points the step shrinks so that the full tower stays 39 * 12 = 468 high: a
        // score of 24 gives a step of 19.5.
        const float step = score > MaxHeight ? Thickness * MaxHeight / static_cast<float>(score) : Thickness;
        return static_cast<float>(number) * step;
    }
    SceneObject& Add(int score) {
        const int number = static_cast<int>(_pancakes.size());
        SceneObject& pancake = Instantiate("duel/pancake", &Owner());
        // The bottom pancake and the last one of the full score lie flat and centered; for a score
        // of 5 these are numbers 0 and 4.
        const bool isPlain = number == 0 || number == score - 1;
        // Numbers 1 to 5 give 2, 4, 1, 3 and 0; for 0 and 1 the prefab's own picture stays.
        const int look = isPlain ? 0 : number * 7 % 5;  // looks random, but is always the same
        if (look >= 2)
            pancake.Get<Image>()->sprite =
                Current<Assets>().Load<const Sprite>("art/contest/pancake-" + std::to_string(look));
        // Lies between -3 and 3: number 1 gives 2, number 3 gives -2. A redrawn tower therefore
        // looks the same.
        const float tilt = isPlain ? 0 : static_cast<float>(number * 5 % 7 - 3);
        pancake.GetTransform().SetAnchoredPosition({tilt * 3, HeightOf(number, score)});
        pancake.GetTransform().SetLocalRotation(tilt * 0.7f);
        _pancakes.emplace_back(&pancake);
        return pancake;
    }
    void PlaceButter(int score) {
        _butter->GetTransform().SetAnchoredPosition({0, HeightOf(static_cast<int>(_pancakes.size()), score) + 44});
        _butter->SetAsLastSibling();
    }
    std::vector<Link<SceneObject>> _pancakes;
    Link<SceneObject> _butter;  // on top of the winner's tower, or of both after a draw
};
DESCRIBE(DuelTower) {
    is.A<Component>();
    is.Stored<&DuelTower::_butter>("Butter");
}

// ---- The bar -------------------------------------------------------------------------------------------------------

/// A bar that is divided in proportion to the two scores.
class DuelProgressBar final : public Component {
    DESCRIBED(DuelProgressBar)
public:
    void UpdateValue(float left, float right) {
        constexpr float Width = 956, MinWidth = 130;
        // Without points the bar is split in half. Scores of 3 and 1 put the border at 717; 5 and
        // 0 would put it at 956, which is clamped to 826.
        const float part = left + right > 0 ? left / (left + right) : 0.5f;
        const float border = std::clamp(Width * part, MinWidth, Width - MinWidth);
        const auto setWidth = [](SceneObject& fill, float width) {
            fill.GetTransform().SetSize({width, fill.GetTransform().Size().y});
        };
        setWidth(*_left, border);
        setWidth(*_right, Width - border);
        Transform& cut = _cut->GetTransform();
        cut.SetAnchoredPosition({_left->GetTransform().AnchoredPosition().x + border, cut.AnchoredPosition().y});
        _leftText->Text = std::to_string(std::lround(left));
        _rightText->Text = std::to_string(std::lround(right));
    }

private:
    Link<SceneObject> _left;
    Link<SceneObject> _right;
    Link<SceneObject> _cut;
    Link<Label> _leftText;
    Link<Label> _rightText;
};
DESCRIBE(DuelProgressBar) {
    is.A<Component>();
    is.Stored<&DuelProgressBar::_left>("Left");
    is.Stored<&DuelProgressBar::_right>("Right");
    is.Stored<&DuelProgressBar::_cut>("Cut");
    is.Stored<&DuelProgressBar::_leftText>("LeftText");
    is.Stored<&DuelProgressBar::_rightText>("RightText");
}

// ---- The window ----------------------------------------------------------------------------------------------------

class PlayersDuelWindow final : public Window<PlayersDuelWindowModel> {
    DESCRIBED(PlayersDuelWindow)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken token) override;
    Task<> HideInitiation(CancelToken token) override;
    void OnBackButton() override { Leave(); }
    void OnCloseClick() override { Leave(); }
    void OnVeilClick() override {}
    // Ignored during the search, because `Search` goes on using the window after its waits.
    void Leave() {
        if (!_isSearching) Hide().Forget();
    }

    void ShowOpponent();
    void ShowResult();
    Task<> Grow(CancelToken token);
    Task<> Go();
    Task<> Search();
    void Animate(std::string_view trigger) {
        _animator->SetTrigger(trigger);
        _animator->Evaluate(0);
    }
    PlayersDuel& Duel() const { return *Model()->Duel; }
    // Still true after `Search` has started the duel, because the model's state never changes.
    bool IsOffered() const { return Model()->State == DuelWindowState::Initiation; }
    bool IsOver() const { return Model()->State == DuelWindowState::Completion; }

    Link<StateViewContainer> _look;
    Link<Animator> _animator;
    Link<Timer> _timer;
    Link<DuelProgressBar> _bar;
    Link<DuelTower> _playerTower;
    Link<DuelTower> _opponentTower;
    Link<Image> _playerAvatar;
    Link<Image> _opponentAvatar;
    Link<LocalizationModule> _opponentName;
    Link<LocalizationModule> _text;
    Link<SceneObject> _strip;  // avatars that run by during the search
    Link<ClickHandler> _gift;
    Link<ClickHandler> _go;
    TooltipController* _tooltips = nullptr;
    AvatarsProvider* _avatars = nullptr;
    ProfileManager* _profile = nullptr;
    IStartCoreFlow* _startFlow = nullptr;
    bool _isSearching = false;
};
DESCRIBE(PlayersDuelWindow) {
    is.A<Window<PlayersDuelWindowModel>>();
    is.Injected<&PlayersDuelWindow::_tooltips, &PlayersDuelWindow::_avatars, &PlayersDuelWindow::_profile>();
    is.Injected<&PlayersDuelWindow::_startFlow>(Optional);
    is.Stored<&PlayersDuelWindow::_look>("Look");
    is.Stored<&PlayersDuelWindow::_animator>("Animator");
    is.Stored<&PlayersDuelWindow::_timer>("Timer");
    is.Stored<&PlayersDuelWindow::_bar>("Bar");
    is.Stored<&PlayersDuelWindow::_playerTower>("PlayerTower");
    is.Stored<&PlayersDuelWindow::_opponentTower>("OpponentTower");
    is.Stored<&PlayersDuelWindow::_playerAvatar>("PlayerAvatar");
    is.Stored<&PlayersDuelWindow::_opponentAvatar>("OpponentAvatar");
    is.Stored<&PlayersDuelWindow::_opponentName>("OpponentName");
    is.Stored<&PlayersDuelWindow::_text>("Text");
    is.Stored<&PlayersDuelWindow::_strip>("Strip");
    is.Stored<&PlayersDuelWindow::_gift>("Gift");
    is.Stored<&PlayersDuelWindow::_go>("Go");
}

static std::shared_ptr<const Sprite> FaceOf(const AvatarsProvider& avatars, const std::string& guid) {
    const auto picture = avatars.Get(guid);
    return picture.IsNull() ? nullptr : picture.Load();
}

Task<> PlayersDuelWindow::OnInitialize() {
    const auto duel = Model()->Duel;
    _isSearching = false;
    _animator->Rebind();
    _look->SetState(EnumToText(Model()->State));
    _timer->Countdown([duel] { return duel->DuelCountdown(); });
    _playerAvatar->sprite = FaceOf(*_avatars, _profile->Get<PlayerProfileRecord>().Avatar());
    ShowOpponent();
    const int playerScore = duel->Record().PlayerScore(), opponentScore = duel->OpponentScore();
    // With 5 points of which 3 were seen, the player's tower starts at 3. The opponent's starts
    // complete in a running duel, but at 0 in a finished one.
    const int shownPlayerScore = duel->Record().LastSeenScore();
    const int shownOpponentScore = IsOver() ? 0 : opponentScore;  // `Grow` animates the rest
    _playerTower->Show(shownPlayerScore, playerScore);
    _opponentTower->Show(shownOpponentScore, opponentScore);
    _bar->UpdateValue(static_cast<float>(shownPlayerScore), static_cast<float>(shownOpponentScore));
    _gift->OnClick = [this] {
        const TooltipParameters parameters{.Target = &_gift->Owner(), .Position = TooltipPosition::Above};
        _tooltips->Show(TooltipModel::CreatePackTooltip(parameters, Duel().GetReward()));
    };
    _go->OnClick = [this] { return Go(); };
    return WindowView::OnInitialize();
}

void PlayersDuelWindow::ShowOpponent() {
    if (!Duel().Record().HasOpponent()) return _opponentName->UpdateKey("duel.unknown");
    const DuelOpponent& opponent = Duel().Record().Opponent();
    _opponentName->UpdateText(opponent.Name);
    _opponentAvatar->sprite = FaceOf(*_avatars, opponent.Avatar);
}

void PlayersDuelWindow::ShowResult() {
    const bool isLost = Model()->Result == DuelResult::Lose;
    // Gives `CompletionWin`, `CompletionLose` or `CompletionDraw`. A draw has its own look but
    // shares the animation and sound of a win.
    _look->SetState("Completion" + EnumToText(Model()->Result));
    if (isLost) _text->UpdateKey({"duel.lost.text", {Duel().Record().Opponent().Name}});
    Animate(isLost ? "Lose" : "Win");
    PlayAudio(isLost ? "audio/duel-lost" : "audio/duel-won");
}

Task<> PlayersDuelWindow::ShowCompletion(CancelToken token) {
    co_await WindowView::ShowCompletion(std::move(token));
    // Not awaited, so the opening completes while the towers still grow. `token` has been moved
    // from by now.
    if (!IsOffered()) Grow(Model()->CancellationToken()).Forget();
}

/// Animates the points that were won since the window was last open. After a duel, the result is shown when both towers
/// are complete.
Task<> PlayersDuelWindow::Grow(CancelToken token) {
    constexpr float Seconds = 1.6f;
    const bool isOver = IsOver();
    const int player = Duel().Record().PlayerScore(), opponent = Duel().OpponentScore(),
              seen = Duel().Record().LastSeenScore();
    // Must come after `seen` has been read, because it overwrites the last seen score with the
    // current one.
    Duel().Record().MarkScoreSeen();
    // Runs alongside the towers. With 2 points seen, a score of 6 and an opponent at 4, a `part`
    // of 0.5 shows 4 to 4 in a running duel and 4 to 2 in a finished one.
    Change<float>(*this, 0, 1, Seconds, [this, player, opponent, seen, isOver](float part) {
        _bar->UpdateValue(Lerp(static_cast<float>(seen), static_cast<float>(player), part),
                          static_cast<float>(opponent) * (isOver ? part : 1));
    });
    co_await WhenAll(_opponentTower->Grow(opponent, token), _playerTower->Grow(player, token));
    if (!isOver) co_return;
    // A tower is done when its last pause ends, which can be before the last pancake lands; this
    // wait lets it land.
    co_await Delay(0.4, token);
    ShowResult();
}

Task<> PlayersDuelWindow::HideInitiation(CancelToken token) {
    // Covers a window that closes before `Grow` has marked the score, and points added while it
    // was open. An offer marks nothing.
    if (!IsOffered()) Duel().Record().MarkScoreSeen();
    return WindowView::HideInitiation(std::move(token));
}

Task<> PlayersDuelWindow::Go() {
    if (_isSearching) co_return;
    // The first press on an offer searches in this same window. After that the duel is `Started`,
    // so the next press goes on below.
    if (IsOffered() && Duel().State() == PlayersDuelState::Announced) co_return co_await Search();
    // The duel and the flow are taken before `Hide`, so that nothing is read from the window after
    // it has closed.
    const auto duel = Model()->Duel;
    IStartCoreFlow* flow = IsOver() ? nullptr : _startFlow;
    co_await Hide();
    if (flow && duel->State() == PlayersDuelState::Started) co_await flow->Do();
}

/// Starts the duel, and then shows many avatars running by until the opponent's stays.
Task<> PlayersDuelWindow::Search() {
    constexpr int Faces = 16;
    constexpr float Pitch = 260, Seconds = 2.6f;
    // The duel must start before the strip is built, because the strip needs the opponent's
    // avatar. If it cannot start, the window closes.
    if (!Duel().StartDuel()) co_return co_await Hide();
    _isSearching = true;
    const Finally end([this] { _isSearching = false; });
    _look->SetState("Search");
    Animate("SearchStarted");
    for (int number = -1; number <= Faces; ++number) {  // one more face at each end, where the strip never stops
        SceneObject& face = Instantiate("duel/face", _strip.Get());
        // The opponent is number 15, at 15 * 260 = 3900. The scroll ends at face 15 with the strip
        // at -3900, which brings that avatar to 0.
        const bool isOpponent = number == Faces - 1;
        face.Get<Image>()->sprite =
            FaceOf(*_avatars, isOpponent ? Duel().Record().Opponent().Avatar : _avatars->GetRandomAvatarGuid());
        face.GetTransform().SetAnchoredPosition({0, static_cast<float>(number) * Pitch});
    }
    const auto scroll = [this, shown = 0L](float face) mutable {
        _strip->GetTransform().SetAnchoredPosition({0, -Pitch * face});
        const long nearest = std::lround(face);
        // Ticks when the nearest face changes: moving from 0.4 to 0.6 rounds from 0 to 1 and plays
        // the sound once.
        if (std::exchange(shown, nearest) != nearest) PlayAudio("audio/faces-tick");
    };
    co_await Change<float>(*this, 0, Faces - 1, Seconds, scroll).Ease(Ease::OutQuad);
    PlayAudio("audio/faces-stop");
    co_await Delay(0.8, Model()->CancellationToken());
    // Works on a copy, because destroying a face can change the list of children.
    for (const auto& face : std::vector(_strip->Children().begin(), _strip->Children().end())) face->Destroy();
    // The name appears only now, so that it does not give the opponent away during the search.
    ShowOpponent();
    _look->SetState("Default");
    Animate("SearchFinished");
    PlayAudio("audio/duel-start");
}

}  // namespace Game
