/*
 * Checks how lists turn models into views, reuse those views and cope with requests that overlap,
 * fail or are cancelled. Spawn picks a template for a model, hands the model to a new or reused
 * view and runs its OnInitialize. The returned task ends when the views are ready or the request
 * is replaced. The later tests use a long list in a scroll view, which creates views just for the
 * rows near the visible area. The fixtures write the templates as JSON files and must set the
 * assets before instantiating a list.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Core/Widgets/Lists/LongListView.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Device.h"
#include "Support.h"

using namespace Core;
using testing::IsEmpty;

namespace {

struct Dish : Object {
    DESCRIBED_HERE(Dish) {}

public:
    explicit Dish(std::string name = "") : name(std::move(name)) {}
    std::string name;
    std::function<void()> served;
};

class DishView final : public ListViewComponent<Dish> {
    DESCRIBED(DishView)
public:
    std::string shown;

private:
    // The text is stored before the callback runs, because the callback may clear the list that
    // this view belongs to.
    Task<> OnInitialize(CancelToken) override {
        shown = Model->name;
        if (Model->served) Model->served();
        return Done();
    }
};
DESCRIBE(DishView) { is.A<ListViewComponent<Dish>>(); }

/// A view that takes a second to initialise, like one that loads an image.
class PriceView final : public ListViewComponent<int> {
    DESCRIBED(PriceView)
public:
    int shown = 0;

private:
    Task<> OnInitialize(CancelToken token) override {
        // A negative price fails before the first co_await, so the failure needs no time to pass.
        // A valid price is stored after the delay, so a replaced request must not reach that line.
        if (Model < 0) throw std::runtime_error("Simulated failure of a view");
        co_await Delay(1, token);
        shown = Model;
    }
};
DESCRIBE(PriceView) { is.A<ListViewComponent<int>>(); }

class ListsTest : public testing::Test {
protected:
    ListsTest() {
        const auto folder = Current<DataFolder>().Path() / "assets";
        std::filesystem::create_directories(folder);
        // The list already contains a view made from the dish template. Its AssetKey tells the
        // list which template it stands for, so the list can reuse it.
        WriteFileSafely(folder / "list.json", R"({
            "name": "List", "components": {"ListView": {"Element": "dish"}},
            "children": [{"name": "Ground"}, {"template": "dish", "components": {"DishView": {"AssetKey": "dish"}}}]
        })");
        WriteFileSafely(folder / "dish.json", R"({"name": "Dish", "components": {"DishView": {}}})");
        WriteFileSafely(folder / "soup.json", R"({"name": "Soup", "components": {"DishView": {}}})");
        WriteFileSafely(folder / "price.json", R"({"name": "Price", "components": {"PriceView": {}}})");
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
        list = Instantiate("list").Get<ListView>();
    }

    /// Shows dishes with these names. Soups have a template of their own, and a dish without a name has none.
    void Serve(const std::vector<std::string>& names) {
        std::vector<std::shared_ptr<Dish>> dishes;
        for (const auto& name : names) dishes.push_back(std::make_shared<Dish>(name));
        const auto served = list->Spawn(dishes, {}, [](const auto& dish) -> std::string {
            return dish->name.empty() ? "" : dish->name.ends_with("soup") ? "soup" : "dish";
        });
        // One step without any time is enough, because DishView finishes its initialisation at
        // once.
        Current<Loop>().Step(0);
        EXPECT_TRUE(served.HasSucceeded());
    }

    /// Returns the texts of the visible views, from top to bottom.
    std::vector<std::string> VisibleTexts() const {
        std::vector<std::string> seen;
        for (const auto& child : list->Owner().Children()) {
            // Skips the ground, which has no DishView, and inactive views that wait for reuse.
            if (const auto* view = child->Get<DishView>(); view && child->IsActive()) seen.push_back(view->shown);
        }
        return seen;
    }

    Link<ListView> list;
};

TEST_F(ListsTest, ShowTheirModelsInOrderAndReuseViews) {
    Serve({"rice", "fish soup", "", "eggs"});
    EXPECT_THAT(VisibleTexts(), ElementsAre("rice", "fish soup", "eggs"));
    const auto* rice = list->ActiveInstances<DishView>()[0];
    const size_t count = list->Owner().Children().size();
    EXPECT_EQ(count, 4u) << "The list should contain its ground and three views, one of them from the template";

    Serve({"corn soup"});
    EXPECT_THAT(VisibleTexts(), ElementsAre("corn soup"));
    // Two dishes and a soup fit the three views made for the first menu, so no object is added.
    // The views have to be put into the new order, since the soup was second before and is third
    // now.
    Serve({"toast", "cheese", "hot soup"});
    EXPECT_THAT(VisibleTexts(), ElementsAre("toast", "cheese", "hot soup"));
    EXPECT_EQ(list->ActiveInstances<DishView>()[0], rice);
    EXPECT_EQ(list->Owner().Children().size(), count);
    EXPECT_EQ(list->Owner().Children()[0]->Name, "Ground");

    Serve({});
    EXPECT_THAT(VisibleTexts(), IsEmpty());
    // Unlike serving nothing, which may keep views for later, this removes them and leaves just
    // the ground.
    list->Clear();
    EXPECT_EQ(list->Owner().Children().size(), 1u);
}

TEST_F(ListsTest, ShowTheirRowsOneAfterAnother) {
    Serve({"rice", "toast", "eggs"});
    const auto scales = [this] {
        std::vector<float> scales;
        for (const auto* view : list->ActiveInstances()) scales.push_back(view->GetTransform().LocalScale().x);
        return scales;
    };
    list->AppearOneByOne(0, 0.2f);
    EXPECT_THAT(scales(), ElementsAre(0, 0, 0));
    // At 0.2 seconds a row, the first is complete after 0.3 seconds, the second is halfway and the
    // third hasn't started.
    RunFor(0.3);
    EXPECT_THAT(scales(), ElementsAre(1, testing::Gt(0), 0));
    Serve({"rice", "toast", "eggs"});  // replaces rows that are still appearing
    EXPECT_THAT(scales(), ElementsAre(1, 1, 1));
}

TEST_F(ListsTest, ShowOnlyTheNewestOfSeveralQuickRequests) {
    list->Element = "price";
    const auto old = list->Spawn(std::vector{1, 2, 3});
    RunFor(0.5);
    const auto* view = list->ActiveInstances<PriceView>()[0];
    const auto quick = list->Spawn(std::vector{10, 20, 30, 40}), newest = list->Spawn(std::vector{100});
    EXPECT_TRUE(old.HasSucceeded() && quick.HasSucceeded())
        << "A request that was replaced by a newer one should succeed as well";
    // The first request would have finished 1 second after its start, which is now 1.1 seconds
    // ago. The newest one is only 0.6 seconds old, so the view must still show 0.
    RunFor(0.6);
    EXPECT_EQ(view->shown, 0) << "A reused view should not show the result of its earlier request";
    RunFor(0.6);
    EXPECT_TRUE(newest.HasSucceeded());
    EXPECT_EQ(view->shown, 100);
    EXPECT_EQ(list->ActiveInstances().size(), 1u);
}

TEST_F(ListsTest, StayEmptyIfClearedBeforeTheirViewsAreLoaded) {
    list->Element = "price";
    const auto late = list->Spawn(std::vector{1, 2});
    list->Clear();
    RunFor(0.1);
    EXPECT_TRUE(late.HasSucceeded());
    EXPECT_THAT(list->ActiveInstances(), IsEmpty());
}

TEST_F(ListsTest, ReportFailuresAndCancellation) {
    list->Element = "price";
    const CancelSource cancel;
    const auto canceled = list->Spawn(std::vector{1}, cancel.Token());
    RunFor(0.1);
    cancel.Cancel();
    EXPECT_EQ(canceled.Status(), TaskStatus::Canceled);

    // The model's type doesn't match the int that PriceView expects, which is reported as a logic
    // error.
    EXPECT_THROW(list->Spawn(std::vector<std::string>{"a word"}).Result(), std::logic_error);
    EXPECT_THROW(list->Spawn(std::vector{-1}).Result(), std::runtime_error);
    list->Element = "nowhere";
    const auto lost = list->Spawn(std::vector{1});
    // A template that can't be found is reported after a load has been tried, so some time has to
    // pass first.
    RunFor(0.1);
    EXPECT_THROW(lost.Result(), std::runtime_error);

    list->Element = "price";
    const auto orphaned = list->Spawn(std::vector{1, 2, 3});
    list->Owner().Destroy();
    EXPECT_EQ(orphaned.Status(), TaskStatus::Canceled);
}

class LongListTest : public ListsTest {
protected:
    LongListTest() {
        const auto folder = Current<DataFolder>().Path() / "assets";
        WriteFileSafely(folder / "plate.json", R"({"size": [400, 50], "components": {"DishView": {}}})");
        WriteFileSafely(folder / "menu.json", R"({
            "name": "Menu", "size": [400, 300], "components": {"ScrollView": {"Content": "#Rows"}},
            "children": [{
                "name": "Rows", "stretch": [0, 0, 0, 0], "pivot": [0.5, 1],
                "components": {
                    "StackLayout": {"IsVertical": true, "StretchesAcross": true, "Alignment": [0.5, 1]},
                    "SizeFitter": {"Width": false}, "LongListView": {"Element": "plate"}
                }
            }]})");
        // The base constructor has already set assets and a list of its own. Both are replaced
        // once the two new files are written, so the inherited tests' helpers work on the menu's
        // list.
        Context::Get().Set(std::make_shared<Assets>(std::vector{folder}));
        menu = &Instantiate("menu");
        list = menu->GetInChildren<ListView>();
    }
    // Hides the base version and names the dishes 0 to count - 1, so a row's text is its index.
    void Serve(int count) {
        std::vector<std::shared_ptr<Dish>> dishes;
        for (int i = 0; i < count; ++i) dishes.push_back(std::make_shared<Dish>(std::to_string(i)));
        const auto served = list->Spawn(dishes);
        RunFor(0.05);
        EXPECT_TRUE(served.HasSucceeded());
    }
    /// Returns the texts of the rows within the visible area, from top to bottom.
    std::vector<std::string> VisibleTexts() const {
        std::vector<std::string> seen;
        for (const auto* view : list->ActiveInstances<DishView>()) {
            const Rect row = TransformBoundsTo(view->Owner(), *menu);
            // The menu is 300 high and reaches from -150 to 150. The margin of 1 leaves out rows
            // that merely touch an edge: at the top, row 6 begins at 150 - 6 * 50 = -150 and isn't
            // counted.
            if (row.Max().y > -149 && row.min.y < 149) seen.push_back(view->shown);
        }
        return seen;
    }
    Link<SceneObject> menu;
};

TEST_F(LongListTest, CreatesOnlyTheVisibleRows) {
    menu->SetActive(false);  // as in a window that is about to open
    Serve(100);
    menu->SetActive(true);
    RunFor(0.05);
    EXPECT_THAT(VisibleTexts(), ElementsAre("0", "1", "2", "3", "4", "5"));
    auto& scroll = *menu->Get<ScrollView>();
    // Scrolls from the top, 1, to the bottom, 0. The 100 rows are 5000 high, so a step moves (5000
    // - 300) / 40 = 117.5, more than two rows, and must still leave no gap.
    for (int step = 0; step <= 40; ++step) {
        scroll.SetPosition({0, 1 - static_cast<float>(step) / 40});
        RunFor(0.02);
        EXPECT_GE(VisibleTexts().size(), 6u);
    }
    EXPECT_THAT(VisibleTexts(), ElementsAre("94", "95", "96", "97", "98", "99"));
    // Row 50 can be addressed by its slot even while it has no view.
    scroll.Show(*list->SlotOf(50));
    RunFor(0.05);
    EXPECT_THAT(VisibleTexts(), ElementsAre("50", "51", "52", "53", "54", "55"));
    // Inactive views are counted as well, so this shows that scrolling through 100 rows has reused
    // views.
    EXPECT_LT(menu->GetAllInChildren<DishView>(IncludeInactive).size(), 20u);

    // The list was scrolled far down, yet the short menu has to be visible from its first row.
    Serve(3);
    EXPECT_THAT(VisibleTexts(), ElementsAre("0", "1", "2"));
    list->Clear();
    EXPECT_EQ(list->Owner().Children().size(), 0u);
    Serve(7);
    EXPECT_THAT(VisibleTexts(), ElementsAre("0", "1", "2", "3", "4", "5"));
}

TEST_F(LongListTest, RowMayClearTheListWhileOthersAreCreated) {
    const std::vector dishes{std::make_shared<Dish>("last"), std::make_shared<Dish>("sold out")};
    // Runs while the first row is being initialised. The second row must not be added to the
    // cleared list afterwards.
    dishes[0]->served = [&] { list->Clear(); };
    list->Spawn(dishes).Forget();
    RunFor(0.05);
    EXPECT_THAT(VisibleTexts(), IsEmpty());
}

}  // namespace
