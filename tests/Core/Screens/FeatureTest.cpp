/*
 * Assembles a small contest feature from models, screens and JSON templates, then drives it with
 * simulated time and taps. A model names its template in its constructor; showing or injecting the
 * model brings up the screen, and the DESCRIBE blocks tie the fields of that screen to the values
 * in the template. Scores reach the table rows as dispatched events, while the widget reads the
 * seconds from a shared Contest and listens to its signal for gifts. The template names, slot IDs
 * and keys are plain strings that have to agree between the C++ code and the JSON in FeatureTest.
 */
#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/WindowFixture.h"
#include "Core/Widgets/Components/Timer.h"
#include "Core/Widgets/Lists/ListView.h"

// The screens of a small feature, as an example for new ones: a contest with a table, a widget and a question.

namespace {

class ScoreEvent final : public Event {
public:
    // PlayerRow subscribes under this same constant, so both sides must keep using it for scores
    // to arrive.
    static constexpr std::string_view CHANGED = "ScoreEvent.CHANGED";
    ScoreEvent(std::string player, int score) : Event(CHANGED), Player(std::move(player)), Score(score) {}
    const std::string Player;
    const int Score;
};

struct Player {
    std::string Name;
    int Score = 0;
};

// ---- A window with a table -----------------------------------------------------------------------------------------

class ContestModel final : public WindowModel {
    DESCRIBED(ContestModel)
public:
    // The name has to equal the one given to AddTemplate. The list is const, so new scores change
    // the labels of the rows and not the model.
    explicit ContestModel(std::vector<Player> players) : WindowModel("contest"), Players(std::move(players)) {}
    const std::vector<Player> Players;
};
DESCRIBE(ContestModel) { is.A<WindowModel>(); }

class PlayerRow final : public ListViewComponent<Player> {
    DESCRIBED(PlayerRow)
    Task<> OnInitialize(CancelToken) override {
        Show(Model.Score);
        return Done();
    }
    // Rows filter by name because an event is not addressed to one of them. For ("Octo", 12) the
    // row of Granny keeps "Granny 10" and the row of Octo becomes "Octo 12"; two players of the
    // same name would both change.
    void OnScore(const ScoreEvent& event) {
        if (event.Player == Model.Name) Show(event.Score);
    }
    // Changes the label only: Model.Score keeps the value the row started with.
    void Show(int score) { _label->Text = Model.Name + " " + std::to_string(score); }
    Link<Label> _label;
};
DESCRIBE(PlayerRow) {
    is.A<ListViewComponent<Player>>();
    is.Stored<&PlayerRow::_label>("Label");
    is.On<&PlayerRow::OnScore>(ScoreEvent::CHANGED);
}

class ContestWindow final : public Window<ContestModel> {
    // Hands back the task of Spawn, so the initialization of the window lasts as long as spawning
    // the rows.
    DESCRIBED(ContestWindow)
    Task<> OnInitialize() override { return _rows->Spawn(Model()->Players); }
    Link<ListView> _rows;
};
DESCRIBE(ContestWindow) {
    is.A<Window<ContestModel>>();
    is.Stored<&ContestWindow::_rows>("Rows");
}

// ---- A question ----------------------------------------------------------------------------------------------------

class LeaveModel final : public QuestionModel<bool> {
    DESCRIBED(LeaveModel)
public:
    LeaveModel() : QuestionModel("leave", false) {}
};
DESCRIBE(LeaveModel) { is.A<QuestionModel<bool>>(); }

class LeaveWindow final : public Window<LeaveModel> {
    DESCRIBED(LeaveWindow)
    Task<> OnInitialize() override {
        // The answer resumes ContestWidget::Leave, which awaits Ask for this model.
        _yes->OnClick = [this] { Model()->Give(true); };
        return Done();
    }
    Link<ClickHandler> _yes;
};
DESCRIBE(LeaveWindow) {
    is.A<Window<LeaveModel>>();
    is.Stored<&LeaveWindow::_yes>("Yes");
}

// ---- A widget with a countdown and a badge -------------------------------------------------------------------------

struct Contest : Object {
    // State that the test and the widget share. The seconds are polled and can simply be assigned,
    // whereas gifts have to be raised through the signal to be noticed.
    DESCRIBED_HERE(Contest) {}

public:
    int64_t secondsLeft = 5;
    Signal<int> OnGifts;
};

class ContestWidgetModel final : public UIModuleInjection {
    DESCRIBED(ContestWidgetModel)
public:
    explicit ContestWidgetModel(std::shared_ptr<Contest> contest)
        : UIModuleInjection("contest-widget", "widgets", "contest"), Contest(std::move(contest)) {}
    // The member hides the struct of the same name within this class, hence the leading colons.
    const std::shared_ptr<::Contest> Contest;
};
DESCRIBE(ContestWidgetModel) { is.A<UIModuleInjection>(); }

class ContestWidget final : public UIModule<ContestWidgetModel> {
    DESCRIBED(ContestWidget)
public:
    // Counts the questions answered with yes; it is public so that the test can read it.
    int left = 0;

private:
    Task<> OnInitialize(CancelToken) override {
        // The timer gets a function rather than a number, so assigning secondsLeft = 4 is enough
        // to turn "5 s" into "4 s".
        _timer->Countdown([this] { return Injection()->Contest->secondsLeft; });
        // The handler captures this, so the subscription must not outlive the widget and is handed
        // to Keep. The contest can live longer: the test still raises OnGifts after rejecting the
        // widget.
        Keep(Injection()->Contest->OnGifts.Listen([this](int gifts) { ShowGifts(gifts); }));
        // The signal tells only of later gifts, so the first state is set by hand. Zero hides the
        // badge, which is why the test finds just "5 s" at first.
        ShowGifts(0);
        // Returning the task, instead of dropping it, lets the click handler know how long the
        // question stays open. The test taps twice and expects one question.
        _button->OnClick = [this] { return Leave(); };
        return Done();
    }
    void ShowGifts(int gifts) {
        _badge->Owner().SetActive(gifts > 0);
        _badge->Text = std::to_string(gifts);
    }
    Task<> Leave() {
        // Suspends until the question is answered, and counts only a true answer. Each call makes
        // a new model, so no earlier answer can be taken for the new one.
        if (co_await _windows->Ask(std::make_shared<LeaveModel>())) ++left;
    }

    Link<Timer> _timer;
    Link<Label> _badge;
    Link<ClickHandler> _button;
    // Comes from the container through is.Injected and not from the template, so it is null while
    // the constructor runs.
    WindowManager* _windows = nullptr;
};
DESCRIBE(ContestWidget) {
    is.A<UIModule<ContestWidgetModel>>();
    is.Injected<&ContestWidget::_windows>();
    is.Stored<&ContestWidget::_timer>("Timer");
    is.Stored<&ContestWidget::_badge>("Badge");
    is.Stored<&ContestWidget::_button>("Button");
}

class ContestHUD final : public HUD {
    DESCRIBED(ContestHUD)
};
DESCRIBE(ContestHUD) { is.A<HUD>(); }

class FeatureTest : public WindowFixture {
protected:
    // Registers each template under the name by which a model, a list or the test asks for it;
    // "contest-row", for example, is the Element of the ListView. A value such as "#List/Rows" is
    // a path to a descendant, and "#" alone is the object itself, as for the ClickHandler beside
    // ContestWidget.
    FeatureTest() {
        AddTemplate("contest", R"({
            "template": "interface/window", "components": { "ContestWindow": { "Rows": "#List/Rows" } },
            "children": [ { "template": "interface/list", "at": [540, 540], "size": [860, 600], "children": [
                { "name": "Rows", "components": { "ListView": { "Element": "contest-row" } } } ] } ] })");
        AddTemplate("contest-row", R"({
            "template": "interface/row", "components": { "PlayerRow": { "Label": "#Label" } } })");
        AddTemplate("leave", R"({
            "template": "interface/window", "components": { "LeaveWindow": { "Yes": "#Yes" } },
            "children": [ { "template": "interface/button-main", "name": "Yes", "at": [540, 800],
                            "components": { "ClickHandler": {} } } ] })");
        AddTemplate("contest-widget", R"({
            "name": "Widget", "size": [160, 160],
            "components": { "Image": {}, "Button": {}, "ClickHandler": {},
                "ContestWidget": { "Timer": "#Time/Label", "Badge": "#Badge/Label", "Button": "#" } },
            "children": [ { "template": "interface/chip-countdown", "name": "Time" },
                          { "template": "interface/badge", "name": "Badge" } ] })");
        // The ID "widgets" is the slot that ContestWidgetModel asks for.
        AddTemplate("contest-hud", R"({
            "stretch": [0, 0, 0, 0], "components": { "UIModuleInjector": {}, "ContestHUD": { "Modules": "#" } },
            "children": [ { "name": "Widgets", "size": [160, 160], "components": { "UIModuleRoot": { "ID": "widgets" } } } ] })");
    }

    void Score(const std::string& player, int score) {
        container.Resolve<EventDispatcher>().Dispatch(ScoreEvent(player, score));
    }

    /// Returns the visible texts of an object and its descendants.
    static std::vector<std::string> VisibleTexts(const SceneObject& object) {
        std::vector<std::string> texts;
        for (const Label* label : object.GetAllInChildren<Label>()) texts.push_back(label->Text);
        return texts;
    }
};

TEST_F(FeatureTest, TableInAWindowShowsNewScores) {
    const std::vector<Player> friends{{"Granny", 10}, {"Octo", 7}}, rivals{{"Lemon", 3}};
    const auto first = windows.Show(std::make_shared<ContestModel>(friends));
    RunFor(0.6);
    Score("Octo", 12);
    // This reference is read again after the window was hidden and shown with other players, so
    // the test relies on the window object being reused.
    const SceneObject& rows = *Interface().Find("Window (1)/List/Rows");
    EXPECT_THAT(VisibleTexts(rows), ElementsAre("Granny 10", "Octo 12"));
    windows.Hide(*first);
    RunFor(0.3);
    // The window is hidden by now; the event must neither fail nor show up later.
    Score("Granny", 20);

    windows.Show(std::make_shared<ContestModel>(rivals));
    RunFor(0.6);
    // Granny is not among the rivals, so a row left over from the first table would give itself
    // away here.
    Score("Granny", 30);
    Score("Lemon", 4);
    EXPECT_THAT(VisibleTexts(rows), ElementsAre("Lemon 4"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(FeatureTest, WidgetCountsDownAndOpensAQuestion) {
    SceneObject& object = Instantiate("contest-hud", &Interface());
    auto& hud = *object.Get<ContestHUD>();
    hud.Show().Forget();
    const auto contest = std::make_shared<Contest>();
    const auto request = std::make_shared<ContestWidgetModel>(contest);
    hud.InjectWidget(request).Forget();
    RunFor(0.1);
    // No UIModuleRoot has this ID. The message is expected among the other lines of the log, so
    // the check for errors at the end still holds.
    hud.InjectWidget(std::make_shared<UIModuleInjection>("contest-widget", "widgest", "typo")).Forget();
    EXPECT_EQ(log.others.back(), "[HUD] Object has no slot \"widgest\" for contest-widget");
    auto& widget = *object.Get<UIModuleInjector>()->Get<ContestWidget>().front();
    EXPECT_THAT(VisibleTexts(widget.Owner()), ElementsAre("5 s"));
    contest->secondsLeft = 4;
    contest->OnGifts(2);
    RunFor(0.1);
    EXPECT_THAT(VisibleTexts(widget.Owner()), ElementsAre("4 s", "2"));

    // The second tap falls while the first question is open. Had it opened another one, the single
    // Yes below would leave that one behind, and its veil with it.
    for (int tap = 0; tap < 2; ++tap) Tap(widget.Owner());
    Tap(*Interface().Find("Window (1)/Yes"));
    RunFor(0.6);
    EXPECT_EQ(widget.left, 1);
    EXPECT_FALSE(HasVeil()) << "Two taps should open the question only once";

    Tap(widget.Owner());
    hud.RejectWidget(*request);  // the contest ends while the question is open
    // The answer now comes for a widget that has been rejected, so the count has to stay at 1.
    Tap(*Interface().Find("Window (1)/Yes"));
    contest->OnGifts(3);
    RunFor(0.6);
    EXPECT_EQ(widget.left, 1);
    EXPECT_FALSE(HasVeil());
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
