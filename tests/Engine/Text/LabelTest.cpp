/*
 * Sets a label's fields and checks the letters that it lays out: their size, lines, colours,
 * direction and caret positions. The fixture creates one label in the current scene, and the tests
 * read Letters(), ShownSize() or PreferredSize() directly after a change, so these calls have to
 * take the change into account without an explicit LayOut(). Coordinates start in the middle of
 * the label and y points up: the right edge of a label 400 wide is at 200, and a lower line has a
 * smaller baseline. The last two tests ask the font service for glyphs without a label.
 */
#include "Engine/Text/Label.h"

#include "Engine/Basics/Strings.h"
#include "Engine/Scene/Scene.h"
#include "Support.h"

namespace {

/// A label with a font size of 40 in a rectangle of 400 x 100 pixels, without a display.
class LabelTest : public testing::Test {
protected:
    LabelTest() {
        label.Size = 40;
        SetSize({400, 100});
    }
    void SetSize(Vector2 size) {
        label.GetTransform().UseRect();
        label.GetTransform().SetSize(size);
    }
    float Left(size_t letter) { return label.Letters()[letter].corners[0].x; }
    // Takes the letter that reaches furthest to the right. Corner 0 is the lower left one and
    // corner 2 lies on the right side. The text must not be empty, since std::ranges::max needs at
    // least one element.
    float Right() {
        return std::ranges::max(label.Letters(), {}, [](const auto& letter) { return letter.corners[2].x; })
            .corners[2]
            .x;
    }

    /// Returns the number of lines, found by their different baselines.
    size_t LineCount() {
        // The set compares floats exactly, so this works only while all letters of a line share
        // the very same baseline. An empty text has 0 lines.
        std::set<float> baselines;
        for (const auto& letter : label.Letters()) baselines.insert(letter.baseline);
        return baselines.size();
    }

    Label& label = Current<Scene>().Create("Label").Add<Label>();
};

TEST_F(LabelTest, ShrinksToFitButNotBelowItsMinimumScale) {
    // Without wrapping, a smaller size is the only way to fit a long text into the width.
    label.Wraps = false;
    label.Text = "Level 24";
    EXPECT_EQ(label.ShownSize(), 40);
    label.Text = "Level 24 is now open";
    EXPECT_LT(label.ShownSize(), 40);
    EXPECT_GT(label.ShownSize(), 40 * label.MinScale);
    // Half of the width of 400 is 200, where centred text ends if it fills the label.
    EXPECT_NEAR(Right(), 200, 5) << "The text should shrink only until it fits the width";
    label.Text += " and waits for you";
    // This text would still be too wide at the smallest scale, so the size stops there.
    EXPECT_NEAR(label.ShownSize(), 40 * label.MinScale, 0.2f);
    SetSize({1000, 100});
    EXPECT_EQ(label.ShownSize(), 40) << "The text should have its normal size once there is enough space";
}

TEST_F(LabelTest, WrapsBetweenWordsAndBreaksOnlyTooLongOnes) {
    SetSize({200, 300});
    label.Text = "one two three";
    EXPECT_EQ(LineCount(), 2u);
    // Spaces count as letters too: "one " takes 0 to 3 and "two " 4 to 7, so "three" begins at 8.
    // The space at 7 stays on the first line.
    EXPECT_EQ(label.Letters()[8].character, 8u);
    EXPECT_LT(label.Letters()[8].baseline, label.Letters()[7].baseline) << "\"three\" should begin the second line";
    // The right edge is at 100; 2 pixels are left as a tolerance.
    EXPECT_LE(Right(), 102);
    label.Text = "美味的面条美味的面条";  // Chinese may break anywhere
    EXPECT_EQ(LineCount(), 2u);
    // Otherwise the word could be made to fit by a smaller size instead of being broken.
    label.ShrinksToFit = false;
    label.Text = "Donaudampfschifffahrt";
    EXPECT_GT(LineCount(), 1u);
    EXPECT_LE(Right(), 102);
}

TEST_F(LabelTest, CentredTextHasBalancedLines) {
    SetSize({560, 120});
    label.Text = "Makes the blocks change places";
    // The position in bytes can serve as the index of a letter because the text is plain ASCII.
    const size_t change = label.Text.find("change");
    // Compares a letter with the one before it, so it must not be called for letter 0.
    const auto beginsALine = [&](size_t letter) {
        return label.Letters()[letter].baseline < label.Letters()[letter - 1].baseline;
    };
    EXPECT_EQ(LineCount(), 2u);
    EXPECT_TRUE(beginsALine(change));
    // There is room for "change" on the first line, and only balancing moves it to the second.
    label.Alignment.x = 0;
    EXPECT_EQ(LineCount(), 2u);
    EXPECT_FALSE(beginsALine(change)) << "Left-aligned text should fill its lines instead of balancing them";
}

TEST_F(LabelTest, ItsPreferredSizeFitsTheText) {
    label.Text = "one two three";
    const Vector2 natural = label.PreferredSize(), wrapped = label.PreferredSize(200);
    EXPECT_LE(wrapped.x, 200);
    // The text takes two lines at a width of 200 and one without a limit, so the heights differ by
    // one line.
    EXPECT_NEAR(wrapped.y - natural.y, 40 * label.LineHeight, 1);
    // A label of exactly the preferred size is the limiting case: rounding must neither shrink the
    // text nor wrap it.
    SetSize(natural);
    EXPECT_EQ(label.ShownSize(), 40);
    EXPECT_EQ(LineCount(), 1u);
}

TEST_F(LabelTest, ColourTagsAreAppliedAndHidden) {
    // The tags are nested, with and without quotes. "<3" and the colour given by name are not read
    // as tags and remain in the text.
    label.Text = "a<color=#FF0000>b<color=\"#00FF0080\">c</color>d</color>e <3 <color=red>";
    EXPECT_EQ(label.CharacterCount(), std::string("abcde <3 <color=red>").size())
        << "Text that is not a colour tag should stay visible";
    const auto letters = label.Letters();
    EXPECT_EQ(letters[0].colour, std::nullopt);
    EXPECT_EQ(letters[1].colour, (Colour{1, 0, 0, 1}));
    EXPECT_EQ(letters[2].colour->g, 1);
    // The inner closing tag brings back the outer red, not the default colour.
    EXPECT_EQ(letters[3].colour, (Colour{1, 0, 0, 1}));
    EXPECT_EQ(letters[4].colour, std::nullopt);
    label.ReadsTags = false;
    EXPECT_EQ(label.CharacterCount(), label.Text.size());
}

TEST_F(LabelTest, RaisesOnLaidOutWheneverItsLettersAreRebuilt) {
    label.Text = "bent";
    int count = 0;
    const Handle bend = label.OnLaidOut.Listen([&] {
        ++count;
        // Letters() is called here while the label reports a layout. It must return the new
        // letters without laying them out again, or the callback would call itself endlessly.
        for (auto& letter : label.Letters()) letter.corners[0].y = 1000;
    });
    EXPECT_EQ(label.Letters()[3].corners[0].y, 1000);
    // Nothing has changed since the last call, so the existing letters are returned and the count
    // stays at 1.
    label.Letters();
    EXPECT_EQ(count, 1);
    label.Text = "bent again";
    EXPECT_EQ(label.Letters()[8].corners[0].y, 1000);
    label.Letters()[0].corners[0].y = 0;
    // An explicit layout rebuilds the letters even though the text is the same, which discards the
    // 0 set above. It is the third one, after those for the two texts.
    label.LayOut();
    EXPECT_EQ(label.Letters()[0].corners[0].y, 1000);
    EXPECT_EQ(count, 3);
}

TEST_F(LabelTest, LaysOutHebrewFromRightToLeft) {
    label.Text = "שלום";
    // Letters keep the order of the text, so the first one of a Hebrew word lies furthest to the
    // right.
    EXPECT_GT(Left(0), Left(3));
    label.Text = "abc";
    EXPECT_LT(Left(0), Left(2));
}

TEST_F(LabelTest, LetterSpacingDoesNotSeparateJoinedLetters) {
    for (const auto& [text, isSpaced] : {std::pair("Hello", true), {"مرحبا", false}}) {
        label.Text = text;
        // The previous round has left the spacing at 0.2, and the width to compare with must be
        // measured without it.
        label.LetterSpacing = 0;
        const float width = label.PreferredSize().x, right = Right();
        label.LetterSpacing = 0.2f;
        EXPECT_EQ(label.PreferredSize().x > width, isSpaced) << text;
        EXPECT_EQ(Right() > right, isSpaced) << text;
    }
}

TEST_F(LabelTest, DotsBelowArabicLettersStayWithinTheLabel) {
    const auto lowest = [&](const char* text, float height) {
        SetSize({400, height});
        label.Text = text;
        return std::ranges::min(label.Letters(), {}, [](const auto& letter) { return letter.corners[0].y; })
            .corners[0]
            .y;
    };
    // The lower edge is at -23, half of 46, with 2 pixels of tolerance.
    EXPECT_GE(lowest("ي", 46), -25);
    EXPECT_EQ(lowest("س", 100), lowest("س", 60)) << "Letters should move only if they would leave the label";
}

TEST_F(LabelTest, PutsTheCaretBetweenLetters) {
    const auto caret = [&](size_t character) { return label.CaretAt(character).Center(); };
    EXPECT_NEAR(caret(0).x, 0, 0.1f) << "The caret of an empty centred text should be in the middle";
    label.Alignment = {0, 0.5f};
    label.Text = "ab c ";
    EXPECT_NEAR(caret(0).x, -200, 0.1f);
    EXPECT_GT(caret(5).x, caret(4).x) << "The caret should move on after a space at the end of the text";
    // Positions run from 0 to 5 for five characters, the last one being behind the final space.
    // Each caret must lead back to its own position.
    for (size_t character = 0; character <= 5; ++character) EXPECT_EQ(label.CharacterAt(caret(character)), character);
    EXPECT_EQ(label.CharacterAt({1000, 0}), 5u);
    label.Text = "a\nb";
    EXPECT_LT(caret(2).y, caret(1).y);
    // Far to the right of the first line, the nearest position is the one before the line break,
    // not the beginning of the next line.
    EXPECT_EQ(label.CharacterAt({1000, caret(1).y}), 1u);
}

TEST_F(LabelTest, IsCentredOnItsPositionInTheWorld) {
    Label& number = Current<Scene>().Create("Number").Add<Label>();
    number.Text = "88";
    // This makes the font one unit high in the world, so the height measured below is a share of
    // the font size.
    number.Size = PixelsPerUnit;
    const auto letters = number.Letters();
    EXPECT_NEAR(letters[0].corners[0].x, -letters[1].corners[2].x, 0.03f);
    EXPECT_NEAR(letters[0].corners[1].y - letters[0].corners[0].y, 0.78f, 0.05f)
        << "Digits should be about 0.78 times as high as the font size";
}

TEST(FontsTest, HaveLettersOfAllScripts) {
    for (const char* text : {"Grün, señor, Žluťoučký, İstanbul, Cấp độ", "Уровень", "Επίπεδο", "המשך", "المستوى", "स्तर",
                             "ด่าน", "レベル寿司", "关卡", "關卡", "레벨", "სტუმარი", "Հյուր", "அளவு", "★ → ♥ ✓ ×"}) {
        // Glyph 0 is what a font gives for a character that it does not contain.
        for (const Glyph& glyph : Current<Fonts>().Shape("Quicksand Bold", ToCharacters(text), false))
            EXPECT_NE(glyph.id, 0u) << text;
    }
}

TEST(FontsTest, MissingFontIsLoggedOnceAndReplaced) {
    const LogLines log;
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_FALSE(Current<Fonts>().Shape("Nowhere Bold", U"text", false).empty());
    ASSERT_EQ(LogLines::errors.size(), 1u);
    EXPECT_THAT(LogLines::errors[0], testing::HasSubstr("Nowhere Bold"));
}

}  // namespace
