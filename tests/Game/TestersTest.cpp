/*
 * Drives the testers' cheat panel with simulated taps and keys, and checks both the panel and its
 * effect on the running game. PressTab opens or closes the panel, Panel looks it up anew in the
 * overlay canvas, and NameOf gives a control the page-and-label name by which Find picks it. Use
 * scrolls to a control and operates it according to its kind, sending touches through Tap, which
 * first checks that they would hit. Waits are counted in frames, so they decide which animations
 * are over when the next tap lands.
 */
#include "Core/Services/Testers/TestersPanel.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <set>

#include "Engine/Device/Files.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/BattlePass/BattlePassManager.h"
#include "Game/GameFixture.h"
#include "Game/Leagues/LeaguesController.h"
#include "Game/WinStreak/WinStreakManager.h"

namespace {

class TestersTest : public GameFixture {
protected:
    /// Runs 20 frames per second instead of 60, because the panel lays out its many rows in every frame.
    static void RunFor(double seconds) {
        // 0.5 s gives 10 steps, 0.1 s gives 2, and 0 s gives none at all. This function hides the
        // one of the base class without overriding it, so helpers of the base keep their own frame
        // rate.
        for (int frame = 0; frame < seconds * 20; ++frame) Current<Loop>().Step(1.0f / 20);
    }
    // Null means that the panel is closed. Look the panel up again after a step that may close it,
    // instead of keeping the pointer.
    static TestersPanel* Panel() {
        const SceneObject* canvas = Service<IUIManager>().GetCanvas(UILayer::Overlay);
        return canvas ? canvas->GetInChildren<TestersPanel>() : nullptr;
    }
    // Toggles the panel, so the caller has to know whether it is open. The half second lets it
    // settle before the first tap.
    static void PressTab() {
        Current<Input>().PressKey(Input::Key::Tab);
        Current<Input>().ReleaseKey(Input::Key::Tab);
        RunFor(0.5);
    }
    static std::string TextOn(const SceneObject& object) {
        const auto* label = object.GetInChildren<Label>();
        return label ? label->Text : "";
    }

    /// Returns the page and the label of a control, e.g. "Debug: Crash".
    static std::string NameOf(const CheatView& view) {
        // Climbs to the row directly below "Rows", then walks back to the nearest header. Among
        // the rows Header, A, Header, B, a control in B belongs to the second header. The first
        // row must be a header, or the index would drop below zero.
        const SceneObject* object = &view.Owner();
        while (object->Parent()->Name != "Rows") object = object->Parent();
        const auto all = object->Parent()->Children();
        int header = object->SiblingIndex();
        while (all[static_cast<size_t>(header)]->Name != "Header") --header;
        return TextOn(*all[static_cast<size_t>(header)]) + ": " + TextOn(view.Owner());
    }

    void Tap(const SceneObject& object) {
        const Vector2 middle = object.GetTransform().ToWorld(object.GetTransform().LocalRect().Center());
        // Asks the input what lies under the middle of the object, so a control that is covered or
        // scrolled away is reported. The tap is made even if this check fails.
        const SceneObject* target = Current<Input>().TargetAt(Camera::Of(object.Layer)->WorldToScreen(middle));
        EXPECT_TRUE(target && target->IsInside(object))
            << object.Name << " can't be tapped; a tap there would hit " << (target ? target->Name : "nothing");
        TapAt(object);
        RunFor(0.1);
    }
    void Use(const CheatView& view) {
        if (dynamic_cast<const CheatTextView*>(&view)) return;  // cannot be pressed, and may be taller than the screen
        const SceneObject& object = view.Owner();
        if (const SceneObject* message = Panel()->Owner().Find("Body/Sheet/Message"); message->IsActive())
            Tap(*message->Find("Close"));
        object.GetInParents<ScrollView>()->Show(object);
        RunFor(0.1);
        // Picks the last option, which may need scrolling within the open list. A dropdown that
        // stays closed after the tap counts as used.
        if (auto* choice = object.Get<Dropdown>()) {
            Tap(object);
            if (!choice->IsOpen()) return;
            const SceneObject& last = *choice->Rows->Children().back();
            last.GetInParents<ScrollView>()->Show(last);
            RunFor(0.1);
            Tap(last);
        } else if (auto* field = object.GetInChildren<TextInput>()) {
            // A number field with visible step buttons is used through its last button; otherwise
            // 0 is typed and confirmed.
            if (const SceneObject* steps = object.Find("Steps"); steps->IsActiveSelf())
                return Tap(*steps->Children().back());
            Tap(field->Owner());
            Current<Input>().Type("0");
            Current<Input>().PressKey(Input::Key::Enter);
        } else {
            const auto* toggle = object.GetInChildren<Toggle>();
            Tap(toggle ? toggle->Owner() : object);
        }
    }
    // Needs an open panel. The first match wins if two controls share a name, and a missing one
    // ends the test with its name in the message.
    static const CheatView& Find(const std::string& name) {
        for (const CheatView* view : Panel()->Owner().GetAllInChildren<CheatView>()) {
            if (NameOf(*view) == name) return *view;
        }
        throw std::runtime_error("The testers' panel has no control " + name);
    }
    // The panel must be closed before this call: Tab would close an open one, and Find would have
    // nothing to search.
    void Use(const std::string& name) {
        PressTab();
        Use(Find(name));
    }
    /// Calls `act` in a child process. Returns the signal that ended the process, or 0.
    static int RunInChild(const std::function<void()>& act) {
        const pid_t child = fork();
        if (child == 0) {
            act();
            // Skips the exit handlers and static destructors, and keeps the child from running the
            // remaining tests as a second test process.
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WIFSIGNALED(status) ? WTERMSIG(status) : 0;
    }

    const LogLines log;
};

TEST_F(TestersTest, EveryControlOfThePanelWorks) {
    Start(24);
    Service<PracticeAdverts>().ShowsAdverts = false;
    std::set<std::string> used;
    // Returns the first unused control, but passes over the reset while another one is left. With
    // Reset and B unused, `last` is first Reset and then B; with Reset alone, the loop runs out
    // and Reset is returned. Null means that all are used.
    const auto findNext = [&] {
        if (!Panel()) PressTab();
        CheatView* last = nullptr;
        for (CheatView* view : Panel()->Owner().GetAllInChildren<CheatView>()) {
            if (used.contains(std::string(view->ClassName()) + NameOf(*view))) continue;
            last = view;
            if (NameOf(*view) != "GNRL: Reset") break;  // comes last, since it deletes everything
        }
        return last;
    };
    while (CheatView* next = findNext()) {
        // Copied and recorded before the control is used, since using it may close the panel or
        // end the level. Recording it first also means that no control is picked twice.
        const std::string name = NameOf(*next);
        SCOPED_TRACE(name);
        used.insert(std::string(next->ClassName()) + name);
        const auto use = [&] {
            Use(*next);
            RunFor(0.5);
        };
        // The crash must end a process, so it happens in a copy of the game, and this one goes on
        // with the next control.
        if (name == "Debug: Crash")
            EXPECT_EQ(RunInChild(use), SIGABRT);
        else
            use();
        // A control may have changed the speed of the game, which would distort the waits that
        // follow.
        Current<Loop>().TimeScale = 1;
        RunFor(0.5);
        if (CurrentBoard() && CurrentBoard()->IsActive()) continue;
        RunFor(3);
        // Controls that win, lose or leave the level end the board. The next controls get a fresh
        // one to act on.
        Service<LevelStarter>().Play(Levels().GetLevelConfig(24));
        RunFor(3);
    }
    // Guards against a search that finds too few controls and so passes without testing much.
    EXPECT_GT(used.size(), 70u);
    EXPECT_FALSE(std::filesystem::exists(Current<DataFolder>().Path() / "Profile.json"));
    // The purchases of the panel are cancelled.
    std::erase_if(log.errors, [](const std::string& line) { return line.starts_with("[Purchase]"); });
    EXPECT_THAT(log.errors, ElementsAre("Test error", "TestException", "SyncException", "AsyncException"));
}

TEST_F(TestersTest, PanelShowsTheChosenLanguage) {
    Start(1);
    PressTab();
    const CheatView& german = Find("GNRL: DE");
    // The group two levels above the button also holds the label with the current language, which
    // must follow the tap without reopening the panel.
    const SceneObject& group = *german.Owner().Parent()->Parent();
    EXPECT_EQ(group.Find("Text")->Get<Label>()->Text, "EN");
    Use(german);
    EXPECT_EQ(group.Find("Text")->Get<Label>()->Text, "DE");
}

/// Taps the largest step of each control twice.
TEST_F(TestersTest, AddedTokensAndScoresAccumulate) {
    Start(25);
    ComeHome();
    AngryGuestModel& guest = *Service<AngryGuestManager>().AngryGuests().front();
    guest.Start();
    Service<LeaguesController>().StartFirstSeason().Forget();
    CloseAll();
    PressTab();
    for (const CheatView* view : Panel()->Owner().GetAllInChildren<CheatView>()) {
        // Compares only the end of the name, so controls of different pages are covered by one
        // loop.
        if (!NameOf(*view).ends_with("ADD TOKENS") && !NameOf(*view).ends_with("Submit Score")) continue;
        RunFor(1);  // taps are ignored where another control was shown a moment ago
        Use(*view);
        Use(*view);
    }
    // Each total is the sum of two equal steps, such as 5 + 5 for the battle pass. A control that
    // set the amount instead of adding to it would leave half.
    EXPECT_EQ(Service<BattlePassManager>().BattlePasses().front()->PointsAmount(), 10);
    EXPECT_EQ(guest.PointsAmount(), 2);
    EXPECT_EQ(Service<WinStreakManager>().Streak().CurrentTokens(), 10);
    EXPECT_EQ(Service<LeaguesController>().GetSelf().Score, 200);
}

TEST_F(TestersTest, NumberFieldsWorkWhileTheirAmountChangesInTheGame) {
    Start(25);
    const BattlePassModel& pass = *Service<BattlePassManager>().BattlePasses().front();
    // Adds tokens as the game does, past the panel, and gives the field time to notice.
    const auto win = [&](int tokens) {
        Service<ItemManager>().Apply({{ConsumablePack(pass.Config().TokenItem, tokens)}, "test"});
        RunFor(0.1);
    };
    PressTab();
    const SceneObject& control = Find("BP: ADD TOKENS").Owner();
    auto& field = *control.GetInChildren<TextInput>();
    control.GetInParents<ScrollView>()->Show(control);
    const auto finish = [](const std::string& typed) {
        Current<Input>().Type(typed);
        Current<Input>().PressKey(Input::Key::Enter);
        RunFor(0.1);
    };
    win(12);
    EXPECT_EQ(field.Value(), "12");
    Tap(field.Owner());
    // The typed number replaces the amount: 12 becomes 10, not 22.
    finish("10");
    EXPECT_EQ(pass.PointsAmount(), 10);

    Tap(field.Owner());
    // The amount rises to 15 while the field is being edited. The typed 7 still has to be the
    // result, not 7 more or 8 less than some older amount.
    win(5);
    finish("7");
    EXPECT_EQ(pass.PointsAmount(), 7) << "The amount has changed while the tester was typing";
    Tap(field.Owner());
    win(5);
    // Confirming an empty field must keep the 7 + 5 from the game, neither clearing the amount nor
    // restoring the 7.
    finish("");
    EXPECT_EQ(pass.PointsAmount(), 12) << "The tester has typed nothing";

    const SceneObject& steps = *control.Find("Steps");
    win(3);
    Tap(*steps.Children().back());
    EXPECT_EQ(pass.PointsAmount(), 20) << "The last button should add 5";
    EXPECT_EQ(field.Value(), "20");
}

TEST_F(TestersTest, HomeShowsTheLevelChosenOnThePanel) {
    Start(25);
    ComeHome();
    CloseAll();
    Use("LVLS: Current Level");
    RunFor(1);
    // Stops here if the control leads to another level, because the checks below are written for
    // level 35.
    ASSERT_EQ(Levels().CurrentLevel(), 35);
    const SceneObject& play = *FindButton("Play");
    EXPECT_EQ(TextOn(*play.Find("Level")), "Level 35");
    const bool isHard = Levels().GetLevelType(35) == LevelType::Hard;
    EXPECT_NE(isHard, Levels().GetLevelType(25) == LevelType::Hard)
        << "Levels 25 and 35 should differ in difficulty, or the test would not notice an old level";
    EXPECT_EQ(play.Get<StateViewContainer>()->State(), isHard ? "hard" : "normal");
}

TEST_F(TestersTest, WinningABoardClosesItsTutorial) {
    Launch().Forget();
    RunFor(2);
    for (const int level : {2, 5}) {
        const auto isTutorialShown = [] { return Service<TutorialUIController>().IsShowing(); };
        Play(level);
        EXPECT_TRUE(isTutorialShown()) << level;
        // Wins while the tutorial is still on screen, so nothing but the win can be what closes
        // it.
        Use("CORE: WIN FRAME");
        RunFor(1);
        EXPECT_FALSE(isTutorialShown()) << level;
    }
}

TEST_F(TestersTest, BoardsCantBeWonBeforeTheyArrive) {
    Launch().Forget();
    RunFor(2);
    Play(2);
    Use("CORE: WIN FRAME");
    RunFor(0.3);
    // Opening the panel takes time too, so this tap comes about a second after the first one,
    // while the next board is still on its way. Index 1 below shows that only one win counted.
    Use("CORE: WIN FRAME");
    RunFor(2);
    EXPECT_EQ(Levels().CurrentLevel(), 2);
    EXPECT_EQ(CurrentBoard()->Index, 1);
}

TEST_F(TestersTest, BoardsCanBeLostOnlyOnce) {
    Start(5);
    Use("CORE: LOSE");
    RunFor(0.3);
    Use("CORE: LOSE");
    RunFor(1);
    EXPECT_TRUE(TapButton("GiveUp"));
    RunFor(1);
    // A second loss would have left another window with this button, and giving up there could
    // cost another life.
    EXPECT_FALSE(TapButton("GiveUp"));
    EXPECT_EQ(Service<LivesManager>().LivesAmount(), 4);
}

TEST_F(TestersTest, TapsOnTheCloseButtonDoNotReachTheGame) {
    Start(24);
    for (const bool isAtHome : {false, true}) {
        if (isAtHome) ComeHome();
        CloseAll();
        for (const double length : {0.0, 0.1, 0.5}) {
            PressTab();
            const Transform& close = Panel()->Owner().Find("Close")->GetTransform();
            // Computed while the panel is open, because the button may be gone by the second tap.
            const Vector2 position =
                Camera::Of(close.Owner().Layer)->WorldToScreen(close.ToWorld(close.LocalRect().Center()));
            Current<Input>().Press(position);
            // A length of 0 runs no frame, so press and lift fall into the same one.
            RunFor(length);
            Current<Input>().Lift(position);
            RunFor(0.15);
            Current<Input>().Tap(position);  // a double tap
            RunFor(1);
            EXPECT_FALSE(Panel());
            EXPECT_FALSE(Service<WindowManager>().Find("SettingsWindowModel"))
                << isAtHome << " (1 = at home, 0 = in a level), seconds held: " << length;
        }
    }
}

TEST_F(TestersTest, OpensWithTheFirstPageInView) {
    Start(1);
    PressTab();
    auto& names = *Panel()->Owner().Find("Body/Names")->Get<ScrollView>();
    names.SetPosition({0, 0});
    PressTab();
    PressTab();
    // Tap is the check here: it fails unless the first page's name can be hit.
    Tap(*names.Content->Children().front());
}

/// The log is one of the panel's pages, and lines are still written after the panel is destroyed with its scene.
TEST_F(TestersTest, DestroyedPanelStopsListeningToTheLog) {
    Start(1);
    PressTab();
    Panel()->Owner().Destroy();
    Log::Info("Others end as well");
    EXPECT_THAT(log.errors, ElementsAre());
}

TEST_F(TestersTest, PlayersHaveNoPanel) {
    // Set before the start, so that the whole launch runs as it does for a player.
    Current<Constants>().Admin = false;
    Start(1);
    PressTab();
    EXPECT_FALSE(Panel());
}

}  // namespace
