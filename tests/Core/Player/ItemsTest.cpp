/*
 * Checks the player's items, from the arithmetic of packs up to the widgets that show them and the
 * rewards that grant them. Pocket provides a profile for three items, ItemManager changes it in
 * transactions, and ItemEventRecorder turns the resulting events into lines of text. The fixture
 * binds these in one container, grants 10 coins and 5 lives, and clears the recorder, so a test
 * sees just its own events. Widgets are instantiated from JSON templates with the same container
 * and therefore show the same amounts.
 */
#include "Core/Basics/Json/Json.h"
#include "Core/Player/Items/IncomingItems.h"
#include "Core/Player/Items/ItemManager.h"
#include "Core/Player/Rewards/RewardManager.h"
#include "Core/Widgets/ItemViews/CombinedItemsView.h"
#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Files.h"
#include "Engine/Text/Label.h"
#include "Support.h"
#include "TestersPage.h"

using namespace Core;

namespace {

// Pocket provides the first three. Nothing provides the last one until a test registers a Purse.
const ItemReference coin("coin"), lives("lives"), token("tok"), other("other");

TEST(PackTest, MergesByKindAndItem) {
    // A pack joins an earlier one that accepts it, and a consumable pack accepts a transient one
    // but not the other way round. The coins therefore add up to 100 - 30 + 5 = 75. The consumable
    // tokens come after transient ones, which cannot take them in, so the tokens stay in two
    // packs: 2 + 1 = 3 transient and 3 consumable.
    EXPECT_EQ(MergePacks({ConsumablePack(coin, 100), TransientPack(token, 2), ConsumablePack(coin, -30),
                          ConsumablePack(token, 3), UnlimitedPack(lives, 600), TransientPack(coin, 5),
                          TransientPack(token, 1), UnlimitedPack(lives, 300)}),
              (Packs{ConsumablePack(coin, 75), TransientPack(token, 3), ConsumablePack(token, 3),
                     UnlimitedPack(lives, 900)}));
    EXPECT_EQ(PermanentPack(coin, 6).Merge(PermanentPack(coin, 9)), PermanentPack(coin, 10));
    EXPECT_FALSE(ConsumablePack(coin, 1).Merge(ConsumablePack(other, 1)));
    EXPECT_FALSE(TransientPack(coin, 1).Merge(ConsumablePack(coin, 1)));
    EXPECT_EQ(ConsumablePack(coin, 2000000000).Merge(ConsumablePack(coin, 2000000000))->Value,
              2147483647);  // clamps instead of overflowing
}

TEST(PackTest, CanBeGroupedSplitAndMultiplied) {
    // Unlike merging, grouping keeps the kinds apart. The consumable coins add up to 3 + 4 = 7,
    // and the 2 transient coins stay on their own and move behind the consumable packs.
    EXPECT_EQ(
        Group({ConsumablePack(coin, 3), TransientPack(coin, 2), ConsumablePack(other, 1), ConsumablePack(coin, 4)}),
        (Packs{ConsumablePack(coin, 7), ConsumablePack(other, 1), TransientPack(coin, 2)}));
    // Grouping reports an overflow, where Merge clamps the sum.
    EXPECT_THROW(Group({ConsumablePack(coin, 2000000000), ConsumablePack(coin, 2000000000)}), std::overflow_error);
    // Consumable packs are split into single units, so 2 becomes 1 and 1, and a negative amount
    // yields nothing. An unlimited pack stays whole, because its value is a time.
    EXPECT_EQ(Split({ConsumablePack(coin, 2), ConsumablePack(coin, -1), UnlimitedPack(lives, 9)}),
              (Packs{ConsumablePack(coin, 1), ConsumablePack(coin, 1), UnlimitedPack(lives, 9)}));
    EXPECT_EQ(ConsumablePack(coin, 10).Multiply(1.1f).Value, 11);
    // The product is -1.5, which becomes -1 and not -2.
    EXPECT_EQ(ConsumablePack(coin, -3).Multiply(0.5f).Value, -1);
    EXPECT_EQ(PermanentPack(coin, 10).Negate(), PermanentPack(coin, 10));
}

TEST(PackTest, FormatsAmountsAndDurations) {
    // Short amounts are cut and not rounded, so 999999 stays at 999.9k instead of reaching the
    // next unit. A decimal of zero is left out: 1050 is cut to 1.0k and shown as 1k.
    const std::pair<int64_t, const char*> shorts[] = {{999, "999"},       {1050, "1k"},      {1999, "1.9k"},
                                                      {999999, "999.9k"}, {2345678, "2.3M"}, {-1500, "-1.5k"}};
    for (const auto& [amount, text] : shorts) EXPECT_EQ(FormatShortLiteral(amount), text);
    // The unit is chosen before the number is rounded. 86399 seconds are less than a day, so they
    // are shown in hours, and 23.9997 is rounded to 24.
    const std::pair<int64_t, const char*> periods[] = {
        {45, "45 sec"}, {90, "1.50 min"}, {3600, "1 hours"}, {86399, "24 hours"}, {172800, "2 days"}};
    for (const auto& [seconds, text] : periods) EXPECT_EQ(PeriodTooltip(seconds), text);
    EXPECT_EQ(FormatPack(ConsumablePack(coin, 1234567), Format::DigitGrouping), "1 234 567");
    EXPECT_EQ(FormatPack(ConsumablePack(coin, 1500), Format::PrefixPlus), "+1 500");
    EXPECT_EQ(FormatPack(ConsumablePack(coin, 1), Format::ExcludeOne), "");
    EXPECT_EQ(FormatPack({}, Format::PrefixPlus), "+");
    EXPECT_EQ(FormatDigitGrouping(-100), "-100");
}

TEST(ItemIconTest, DamagedItemHasNoIcon) {
    const auto folder = Current<DataFolder>().Path();
    // The text ends in the middle of the object, so the file is found but cannot be parsed.
    WriteFileSafely(folder / "torn.json", R"({"$type": "Item",)");
    Current<Assets>().Add(folder);
    const LogLines log;
    const auto torn = LoadItemIcon(ItemReference("torn"));
    // This icon is requested along with the damaged one and must still load. The damage is logged
    // once and gives a null icon instead of an exception.
    const auto whole = LoadItemIcon(ConsumablePack(ItemReference("items/coin"), 5));
    RunFor(0.1);
    EXPECT_EQ(torn.Result(), nullptr);
    EXPECT_EQ(log.errors.size(), 1u);
    EXPECT_EQ(whole.Result(), Current<Assets>().Load<const Item>("items/coin")->Icon);
}

class Pocket final : public Object, public IItemProvider {
    DESCRIBED(Pocket)
public:
    std::vector<ItemReference> Items() const override { return {coin, lives, token}; }
    // The profile is held by a pointer, so this const method can hand out a profile that the
    // manager may change.
    ItemProfile& Profile() const override { return *profile; }
    std::shared_ptr<ItemProfile> profile = std::make_shared<ItemProfile>();
};
DESCRIBE(Pocket) { is.A<IItemProvider>(); }

class ItemEventRecorder final : public Object {
    DESCRIBED(ItemEventRecorder)
public:
    std::vector<std::string> lines;
    std::function<void()> onChange;
    // A line holds the item, the amount before and the amount after, such as "coin 10 85".
    void OnChange(const ItemEvent& event) {
        lines.push_back(event.Item().Guid() + " " + std::to_string(event.Origin.Value) + " " +
                        std::to_string(event.Result.Value));
        // The handler is taken out before it is called. A transaction that it applies raises
        // events that arrive here again, and would otherwise call the handler without end.
        if (onChange) std::exchange(onChange, nullptr)();
    }
    void OnComplete() { lines.push_back("complete"); }
};
DESCRIBE(ItemEventRecorder) {
    is.On<&ItemEventRecorder::OnChange>(ItemEvent::CHANGE);
    is.On<&ItemEventRecorder::OnComplete>(TransactionEvent::COMPLETE);
}

class ItemsTest : public testing::Test {
protected:
    static std::shared_ptr<Container> Open() {
        const auto container = Container::Create();
        container->Bind<Pocket>();
        container->Bind<ItemManager>();
        container->Bind<IncomingItems>();
        container->Bind<ItemEventRecorder>();
        return container;
    }
    ItemsTest() {
        items.Apply({{ConsumablePack(coin, 10), ConsumablePack(lives, 5)}, "start"});
        recorder.lines.clear();
    }
    // Members are initialized in the order of their declaration, so the container has to stand
    // before the two references that are resolved from it.
    std::shared_ptr<Container> container = Open();
    ItemEventRecorder& recorder = container->Resolve<ItemEventRecorder>();
    ItemManager& items = container->Resolve<ItemManager>();
};

TEST_F(ItemsTest, TransactionIsAtomicAndRaisesAnEventPerPack) {
    EXPECT_TRUE(items.Apply(
        {{ConsumablePack(coin, 75), TransientPack(token, 3), ConsumablePack(token, 3), UnlimitedPack(lives, 900)},
         "test"}));
    // Both token events go from 0 to 3, because transient and consumable amounts are counted
    // apart. The unlimited pack reports its seconds.
    EXPECT_THAT(recorder.lines, ElementsAre("coin 10 85", "tok 0 3", "tok 0 3", "lives 0 900", "complete"));
    const std::string saved = JsonForm<Pack>::Write(ConsumablePack(coin, 5), {}).dump();
    EXPECT_EQ(saved, R"({"__type":"ConsumablePack","Reference":"coin","Amount":5})");

    recorder.lines.clear();
    // 85 - 86 would be negative, so the whole transaction is refused and the token is not granted
    // either. In the next one, +5 and -5 cancel out, so it succeeds without changing anything.
    // Neither raises an event, not even for completion.
    EXPECT_FALSE(items.Apply({{ConsumablePack(coin, -86), ConsumablePack(token, 1)}, "test"}));
    EXPECT_TRUE(items.Apply({{ConsumablePack(coin, 5), ConsumablePack(coin, -5)}, "test"}));
    EXPECT_THAT(recorder.lines, ElementsAre());
    EXPECT_EQ(items.Amount(coin), 85);

    // The transient tokens are absent from the saved profile, which holds 3 tokens and not 6.
    // Unlimited time is saved as the moment when it ends: 900 seconds from a clock at 1700000000
    // give 1700000900.
    const JsonTree json = JsonForm<std::shared_ptr<ItemProfile>>::Write(container->Resolve<Pocket>().profile, {});
    EXPECT_EQ(json["Consumables"].dump(),
              R"([{"Reference":"coin","Amount":85},{"Reference":"lives","Amount":5},{"Reference":"tok","Amount":3}])");
    EXPECT_EQ(json["Unlimited"].dump(), R"([{"Reference":"lives","Timestamp":1700000900}])");
}

TEST_F(ItemsTest, SpendingInAHandlerCannotMakeAnAmountNegative) {
    const LogLines log;
    // The outer transaction is accepted while there are 10 coins. The event for its lives comes
    // first and runs this handler, which spends 8 and leaves 2. Taking another 5 would give -3, so
    // that step is left out and logged, and 2 coins remain.
    recorder.onChange = [this] { EXPECT_TRUE(items.Apply({{ConsumablePack(coin, -8)}, "nested"})); };
    EXPECT_TRUE(items.Apply({{ConsumablePack(lives, 1), ConsumablePack(coin, -5)}, "outer"}));
    EXPECT_EQ(items.Amount(coin), 2);
    EXPECT_EQ(log.errors.size(), 1u);
}

TEST_F(ItemsTest, CounterShowsTheNewAmountWhenActivated) {
    Current<Assets>().AddWithoutFile("coin", "Item");
    SceneObject& window = Template(ParseJson(R"({ "components": { "Label": {}, "ItemAmountView": {
        "Item": "coin", "Amount": "#" } } })"))
                              .Instantiate(nullptr, container.get());
    EXPECT_EQ(window.Get<Label>()->Text, "10");
    {
        // The amount changes while the window is inactive, and the suspension ends with this
        // scope, before the window is activated again. The label then has to catch up from 10 to
        // 15.
        const Handle suspension = window.Suspend();
        window.SetActive(false);
        items.Apply({{ConsumablePack(coin, 5)}, "test"});
    }
    window.SetActive(true);
    EXPECT_EQ(window.Get<Label>()->Text, "15");
}

TEST_F(ItemsTest, UnlimitedItemKeepsShowingItsTimeWhenItsAmountChanges) {
    Current<Assets>().AddWithoutFile("lives", "Item");
    SceneObject& counter = Template(ParseJson(R"({ "components": { "Label": {}, "ItemAmountView": {
        "Item": "lives", "Amount": "#" } } })"))
                               .Instantiate(nullptr, container.get());
    items.Apply({{UnlimitedPack(lives, 86400)}, "test"});
    RunFor(0.1);
    // The text is compared with its own earlier value, so the test does not depend on how a time
    // is formatted. The amount goes from 5 to 6 below, which must not push the remaining time off
    // the counter.
    const std::string time = counter.Get<Label>()->Text;
    items.Apply({{ConsumablePack(lives, 1)}, "test"});
    EXPECT_EQ(counter.Get<Label>()->Text, time);
}

/// A list can assign a template to an item, and a reward item can name a template of its own.
TEST_F(ItemsTest, ListsAndRewardItemsCanOverrideTheViewOfAPack) {
    const auto folder = Current<DataFolder>().Path();
    WriteFileSafely(folder / "coin.json", R"({ "$type": "Item", "Name": "Coin" })");
    WriteFileSafely(folder / "lives.json", R"({ "$type": "Item", "Name": "Lives" })");
    // The templates differ in nothing but their names, so the name of a row tells which one was
    // used. Doubled braces are how fmt writes single ones, so the file contains "x{}", and the
    // amount takes the place of the braces.
    const auto writeView = [&](const char* name) {
        WriteFileSafely(folder / (std::string(name) + ".json"),
                        fmt::format(R"({{ "name": "{}", "components": {{ "Label": {{}},
            "StateViewContainer": {{ "States": ["UnlimitedPack", "RewardItem", "RewardItemExtended"] }},
            "ItemPackView": {{ "Amount": "#", "Container": "#", "AmountFormat": "x{{}}" }} }} }})",
                                    name));
    };
    for (const char* name : {"usual", "heart", "own"}) writeView(name);
    Current<Assets>().Add(folder);
    // Coins are listed twice, first without a view and then with "heart". Their rows use the usual
    // template, so the first entry counts, and an entry without a view keeps the default.
    SceneObject& shelf = Template(ParseJson(R"({ "components": { "PackListView": { "Element": "usual", "Overrides": [
        { "Item": "lives", "View": "heart" }, { "Item": "coin" }, { "Item": "coin", "View": "heart" } ] } } })"))
                             .Instantiate(nullptr, container.get());
    auto& list = *shelf.Get<ListView>();
    const auto looks = [&] {
        std::vector<std::string> texts;
        for (const auto* view : list.ActiveInstances<ItemPackView>()) {
            const SceneObject& object = view->Owner();
            texts.push_back(object.Name + " " + object.Get<Label>()->Text + " " +
                            object.Get<StateViewContainer>()->State());
        }
        return texts;
    };
    // 14400 seconds are 4 hours and 4 * 86400 are 4 days, which gives "4 d 4 h".
    list.Spawn(Packs{ConsumablePack(coin, 1500), UnlimitedPack(lives, 14400 + 4 * 86400)}).Forget();
    RunFor(0.1);
    EXPECT_THAT(looks(), ElementsAre("usual x1 500 ConsumablePack", "heart x4 d 4 h UnlimitedPack"));
    // The view of the reward item ranks above the override of the list: lives would get "heart"
    // but use "own". Having its own view also puts the row in the extended state.
    list.Spawn(std::vector<RewardItem>{{.Pack = ConsumablePack(coin, 1)},
                                       {.Pack = ConsumablePack(lives, 2), .View = AssetReference<>("own")}})
        .Forget();
    RunFor(0.1);
    EXPECT_THAT(looks(), ElementsAre("usual x1 RewardItem", "own x2 RewardItemExtended"));
}

TEST_F(ItemsTest, UnknownItemHidesTheIconOfAReusedRow) {
    SceneObject& row = Template(ParseJson(R"({ "components": { "Image": {}, "ItemPackView": { "Icon": "#" } } })"))
                           .Instantiate(nullptr, container.get());
    // The same row is set up three times. The unknown item in the middle must not keep the icon of
    // the first, and the last one must bring the icon back.
    for (const bool isKnown : {true, false, true}) {
        row.Get<ItemPackView>()->Setup(ConsumablePack(ItemReference(isKnown ? "items/coin" : "items/unheard-of"), 1));
        EXPECT_EQ(row.Get<Image>()->IsEnabled(), isKnown);
    }
}

/// Each counter of the pattern shows the total amount of its items.
TEST_F(ItemsTest, CombinedPacksUseThePatternThatFitsMostOfThem) {
    for (const char* name : {"coin", "lives", "tok", "other"}) Current<Assets>().AddWithoutFile(name, "Item");
    SceneObject& view = Template(ParseJson(R"({ "components": { "CombinedItemsView": { "Patterns": ["#One", "#Two"] } },
        "children": [
            { "name": "One", "components": { "Label": {}, "CombinedItemsPatternLayout": { "Items": ["#One"] },
                "CombinedItemComponent": { "Counter": "#One", "References": ["coin"] } } },
            { "name": "Two", "components": { "Label": {}, "CombinedItemsPatternLayout": { "Items": ["#Two"] },
                "CombinedItemComponent": { "Counter": "#Two", "References": ["tok", "coin"] } } } ] })"))
                            .Instantiate(nullptr, container.get());
    // Coins alone are shown by the first pattern. Coins and tokens together need the second, whose
    // counter adds 1500 + 2 = 1502. Transient coins take part in choosing the pattern but not in
    // the count, so the third case shows 2. If no pattern knows the item, the first one is shown
    // with 0.
    const struct {
        Packs packs;
        const char* shown;
        const char* text;
    } cases[] = {{{ConsumablePack(coin, 3)}, "One", "3"},
                 {{ConsumablePack(coin, 1500), ConsumablePack(token, 2)}, "Two", "1 502"},
                 {{ConsumablePack(token, 2), TransientPack(coin, 5)}, "Two", "2"},
                 {{ConsumablePack(other, 7)}, "One", "0"}};
    for (const auto& [packs, shown, text] : cases) {
        // The view is reused for the next case, so the pattern shown before has to be hidden
        // again.
        view.Get<CombinedItemsView>()->Initialize(packs);
        for (const auto& pattern : view.Children()) {
            EXPECT_EQ(pattern->IsActiveSelf(), pattern->Name == shown) << text;
            if (pattern->Name == shown) EXPECT_EQ(pattern->Get<Label>()->Text, text);
        }
    }
}

TEST_F(ItemsTest, ItemBelongsToItsFirstProvider) {
    Pocket second;
    // This provider offers the same items with an empty profile. The amount stays at 10, so the
    // items still belong to the provider that came first.
    items.Register(second);
    EXPECT_EQ(items.Amount(coin), 10);
    // The items leave together with their provider, and the second one does not step in for it.
    items.Unregister(container->Resolve<Pocket>());
    EXPECT_FALSE(items.IsRegistered(coin));
    // Without a provider, not even an amount of 0 counts as owned. Has answers false, while Check
    // throws.
    EXPECT_FALSE(items.Has(ConsumablePack(coin, 0)));
    EXPECT_THROW(items.Check(ConsumablePack(coin, 0)), std::out_of_range);
}

/// Provides the token of an event.
class Purse final : public Object, public IItemProvider {
    DESCRIBED(Purse)
public:
    std::vector<ItemReference> Items() const override { return {other}; }
    ItemProfile& Profile() const override { return *profile; }
    std::shared_ptr<ItemProfile> profile = std::make_shared<ItemProfile>();
};
DESCRIBE(Purse) { is.A<IItemProvider>(); }

TEST_F(ItemsTest, TestersPanelShowsTheItemsOfTheChosenProvider) {
    Purse purse;
    items.Register(purse);
    container->Bind(*Classes::Find("ItemCheats"));
    const CheatItems page = TestersPage("ITMS", *container);
    const auto& choice = dynamic_cast<CheatItem::Dropdown&>(*page.at(0));
    const auto& shown = dynamic_cast<CheatItem::Container&>(*page.at(1)).Cheats;
    // Looks up the first group again on each call, because what the container shows depends on the
    // chosen provider.
    const auto controls = [&] { return dynamic_cast<CheatItem::Group&>(*shown.front()).Cheats.size(); };
    EXPECT_EQ(choice.Value, "Purse");
    EXPECT_EQ(controls(), 2u);  // the amount, and whether it is owned
    page.front()->Execute(0);
    EXPECT_EQ(choice.Value, "Pocket");
    // Pocket has three items with two controls each.
    EXPECT_EQ(controls(), 6u);

    // This spends coins behind the back of the page: 10 - 4 = 6. After Refresh the control starts
    // from 6 and reaches 7, while a value remembered from before would lead to 11.
    items.Apply({{ConsumablePack(coin, -4)}, "another page"});
    const auto& first = dynamic_cast<CheatItem::Group&>(*dynamic_cast<CheatItem::Group&>(*shown.front()).Cheats[0]);
    auto& coins = dynamic_cast<CheatItem::IncrementInt&>(*first.Cheats[0]);
    coins.Refresh();
    coins.Execute(coins.Value + 1);
    EXPECT_EQ(coins.Value, 7) << "The control should add 1 to the player's current amount";
}

/// An action queue that does nothing, for tests that show no rewards.
class EmptyQueue final : public IActionQueue {
    void Enqueue(const std::string&, std::shared_ptr<QueueAction>) override {}
    void Execute(const std::string&, std::shared_ptr<QueueAction>) override {}
};

TEST_F(ItemsTest, RewardsWithoutAProviderWaitAndTheRestIsGrantedOnce) {
    EmptyQueue queue;
    container->BindExternal<IActionQueue>(queue);
    container->Bind<ProfileManager>();
    container->Bind<RewardManager>();
    const LogLines log;  // the profile has no user ID, which is logged
    auto& profile = container->Resolve<ProfileManager>();
    // No profile loader runs in this test, so an empty profile is set and the signal for a loaded
    // one is sent by hand.
    profile.Initialize(std::make_shared<UserProfile>());
    auto& rewards = container->Resolve<RewardManager>();
    container->Dispatcher().Dispatch(SignalEvent(ProfileEventSignal::LOADED));

    // The coins have a provider and are granted at once, 10 + 7 = 17. The other pack has none, so
    // it is split off and waits in a record of the profile.
    const Reward won = Reward({ConsumablePack(coin, 7)}).Add({.Pack = ConsumablePack(other, 3)});
    rewards.Apply({.Payload = "won", .Rewards = {won}, .Source = "test"}).Forget();
    EXPECT_EQ(items.Amount(coin), 17);
    const std::vector<RewardRecord>& waiting = profile.Get<RewardProfile>().Records();
    ASSERT_EQ(waiting.size(), 1u);
    EXPECT_EQ(waiting[0].Reward.AllPacks(), Packs{ConsumablePack(other, 3)});

    Purse purse;
    items.Register(purse);
    // With a provider present, applying the waiting part grants its 3 items and leaves the coins
    // at 17. The name "waiting" refers to the live list of the profile, so it shows that the
    // record has gone.
    rewards.Apply({.Payload = "won", .Rewards = {waiting[0].Reward}, .Source = "test"}).Forget();
    EXPECT_EQ(items.Amount(other), 3);
    EXPECT_EQ(items.Amount(coin), 17);
    EXPECT_THAT(waiting, testing::IsEmpty());
}

}  // namespace
