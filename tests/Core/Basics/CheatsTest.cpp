/*
 * Tests the items of the cheat menu without any screen: when they raise events, what happens to
 * values and options that do not fit, and how pages are ordered.
 */
#include "Core/Basics/CheatList.h"

#include "Support.h"

using namespace Core;

namespace {

TEST(CheatsTest, RaisesChangeEventsOnlyForNewValues) {
    int changes = 0;
    int lives = 3;
    const auto number =
        CheatNumber("Lives", [&] { return lives; }, {1, 5}, [&](int value) { lives = std::min(value, 5); });
    number->Action = CheatAction::Hide;
    const Handle value = number->Value.OnChange.Listen([&] { ++changes; });
    const Handle title = number->Title.OnChange.Listen([&] { ++changes; });
    // The setter limits 9 to 5, so the value goes from 3 to 5: the only change counted below.
    // Setting the same title again adds none.
    EXPECT_EQ(number->Execute(9), CheatAction::Hide);
    EXPECT_EQ(number->Execute(8), CheatAction::Hide);  // already 5
    number->Title = "Lives";
    EXPECT_EQ(changes, 1);
    EXPECT_THROW(number->Execute(std::string("7")), std::bad_any_cast);
    EXPECT_EQ(number->Value, 5);
}

TEST(CheatsTest, RemovedOptionIsReplacedByTheFirst) {
    int updates = 0;
    CheatItem::Dropdown choice("B", {"A", "B"}, [](const std::string& chosen) { return chosen; }, true);
    const Handle updated = choice.Updated.Listen([&] { ++updates; });
    // "B" is chosen but no longer offered, so the choice falls back to "A".
    choice.UpdateOptions({"A", "C"});
    EXPECT_EQ(choice.Value, "A");
    EXPECT_EQ(choice.Execute(1), CheatAction::Hide);
    EXPECT_EQ(choice.Value, "C");
    EXPECT_THROW(choice.Execute(2), std::out_of_range);
    choice.UpdateOptions({});
    EXPECT_EQ(choice.Value, "");
    // One for each call of UpdateOptions; choosing an option raises none.
    EXPECT_EQ(updates, 2);
}

TEST(CheatsTest, PagesAreSortedByPriorityAndName) {
    std::vector<CheatList> pages{{"B", {}, 5}, {"Z", {}, 10}, {"A", {}, 5}};
    std::ranges::sort(pages, std::less());
    // The highest priority comes first, so "Z" with 10 leads; "A" and "B" share 5 and go by name.
    EXPECT_EQ(pages[0].Header + pages[1].Header + pages[2].Header, "ZAB");
}

}  // namespace
