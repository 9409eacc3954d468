/*
 * Checks the data formats and containers of the toolbox: XML, dates, two JSON flavours and a
 * matrix of bits. Most tests go through text, comparing what is read or written with exact values,
 * and then feed in malformed input to pin down the exception. Lease exists only to give the Mongo
 * converter one field of each interesting kind. The matrix tests compare whole rows as binary
 * numbers, where bit 0 is column 0.
 */
#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Time/Period.h"
#include "Core/Toolbox/BitMatrix.h"
#include "Core/Toolbox/DateText.h"
#include "Core/Toolbox/JsonConverterMongo.h"
#include "Core/Toolbox/SerializableDictionary.h"
#include "Core/Toolbox/Xml.h"
#include "Engine/Loop/Clock.h"
#include "Support.h"

using namespace Core;

namespace {

TEST(XmlTest, ReadsElementsAndRejectsInvalidDocuments) {
    const auto menu = ToXML(R"(<?xml version="1.0"?><!-- today -->
        <menu day='M&amp;M'>Fr&#xFC;h<dish price="5"><![CDATA[<b>]]></dish><dish/> &lt;3</menu >)");
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->Name, "menu");
    EXPECT_EQ(menu->Attributes.Get("day"), "M&M");
    // Text on both sides of the children is joined, "Früh" and " <3", while the text of a child
    // stays with that child.
    EXPECT_EQ(menu->Text, "Früh <3");
    EXPECT_EQ(menu->Children.size(), 2u);
    EXPECT_EQ(menu->Find("dish")->Text, "<b>");
    EXPECT_EQ(menu->Find("drink"), nullptr);
    // Empty input is no error; it yields an empty result, unlike the broken documents below.
    EXPECT_FALSE(ToXML(""));

    std::string deep;
    // Nesting this deep must end in an exception, not in an exhausted call stack.
    for (int i = 0; i < 100'000; ++i) deep += "<a>";
    for (const std::string& text :
         {std::string("soup"), std::string("<a>"), std::string("<a></b>"), std::string("<a/>b"), std::string("<a b>"),
          std::string("<a b='1' b='2'/>"), std::string("<a>&eur;</a>"), std::string("<a>&65;</a>"),
          std::string("<a>&#xD800;</a>"), std::string("<!DOCTYPE a><a/>"), deep})
        EXPECT_THROW(ToXML(text), std::invalid_argument) << text.substr(0, 20);
}

TEST(DateTextTest, IsWrittenInUTCAndReadInAnyTimeZone) {
    static_cast<ManualClock&>(Current<Clock>()).zone = std::chrono::hours(2);
    // Noon is local time, so with a zone of two hours it is written as 10:00 UTC.
    const DateTime noon = std::chrono::local_days(std::chrono::year(2024) / 5 / 1) + std::chrono::hours(12);
    EXPECT_EQ(Json::Serialize(noon), "\"2024-05-01T10:00:00Z\"");
    // 13:00 at +03:00 is also 10:00 UTC, with the quarter second dropped. Text without a zone is
    // taken as local time.
    for (const char* text : {"2024-05-01T10:00:00Z", "2024-05-01T13:00:00.25+03:00", "2024-05-01T12:00:00"})
        EXPECT_EQ(DateFromText(text), noon) << text;
    for (const char* text : {"", "noon", "2024-13-01T10:00:00Z", "2024-05-01T25:00:00Z", "2024-05-01T10:00:00X"})
        EXPECT_THROW(DateFromText(text), std::invalid_argument) << text;
}

struct Lease {
    DESCRIBED_STRUCT(Lease)
    std::vector<int> rooms{1};
    // Stays unset in the test, and an unset optional is left out of the output.
    std::optional<std::string> street;
    OrderedDictionary<int, std::string> floors;
    // Written as seconds: 7 * 86,400 = 604,800.
    Period rent = Period::D7;
};
DESCRIBE(Lease) {
    is.Stored<&Lease::rooms>("Rooms");
    is.Stored<&Lease::street>("Street");
    is.Stored<&Lease::floors>("Floors");
    is.Stored<&Lease::rent>("Rent");
}

TEST(JsonConverterMongoTest, MarksTheSizeOfIntegers) {
    Lease lease;
    lease.floors[2] = "roof \"x\"";
    // Only integer values are wrapped by their size; the integer key 2 becomes a plain string.
    EXPECT_EQ(JsonConverterMongo::Serialize(lease),
              R"({"Rooms":[NumberInt(1)],"Floors":{"2":"roof \"x\""},"Rent":NumberInt(604800)})");
    EXPECT_EQ(JsonConverterMongo::Serialize(int64_t{5}), "NumberLong(5)");
}

TEST(SerializableDictionaryTest, IsReadFromAListWhereTheLastEntryOfAKeyCounts) {
    using Moods = SerializableDictionary<float, std::string>;
    const auto moods = Json::Deserialize<Moods>(
        R"({"_entries": [{"_key": 1, "_value": "x"}, {"_key": 0.5, "_value": "sad"}, {"_key": 1, "_value": "happy"}]})");
    // The second entry for key 1 replaces the value "x" but keeps the position of the first.
    EXPECT_EQ(Json::Serialize(moods), R"({"_entries":[{"_key":1.0,"_value":"happy"},{"_key":0.5,"_value":"sad"}]})");
    // The path inside the exception is checked too, so it has to be caught by hand.
    try {
        Json::Deserialize<Moods>(R"({"_entries": [{"_key": 1, "_value": 3}]})");
        FAIL();
    } catch (const JsonException& error) { EXPECT_EQ(error.Path(), "_entries[0]._value"); }
}

TEST(BitMatrixTest, AddsAndSubtractsShapes) {
    BitMatrix board(3), shape(2);
    shape.Set(0, 0);
    shape.Set(0, 1);
    shape.Set(1, 1);
    // The shape has rows 0b01 and 0b11. Moved by two columns and one row, they become 0b0100 in
    // row 1 and 0b1100 in row 2.
    board.Add(2, 1, shape);
    EXPECT_EQ(board.GetLine(1), 0b0100u);
    EXPECT_EQ(board.GetLine(2), 0b1100u);
    board.Clear(2, 1);
    // Cells of the shape that are already empty on the board are ignored: of columns 3 and 4 in
    // row 2, only 3 was set.
    board.Subtract(3, 1, shape);
    EXPECT_EQ(board.GetLine(2), 0b0100u);
    // Columns wrap around at 32, so 34 reads column 2.
    EXPECT_TRUE(board.IsSet(34, 2));
    // The shape would need rows 2 and 3, but the board ends at row 2.
    EXPECT_THROW(board.Add(0, 2, shape), std::out_of_range);
    // A smaller matrix takes the first rows of a larger one; the reverse is refused.
    shape.CopyFrom(board);
    EXPECT_THAT(shape.Raw(), ElementsAre(0, board.GetLine(1)));
    EXPECT_THROW(board.CopyFrom(shape), std::invalid_argument);
}

TEST(BitMatrixTest, ResizingAddsFullOrEmptyCells) {
    struct Case {
        uint32_t before;
        int width, previousWidth;
        bool fill;
        uint32_t after, newRow;
    };
    // Widening from 1 to 3 with fill sets columns 1 and 2, and narrowing from 4 to 2 cuts off the
    // upper bits. Width 32 is the edge case, because shifting a 32-bit value by 32 to build a mask
    // is undefined.
    const Case cases[] = {{0b0001, 3, 1, true, 0b111, 0b111},
                          {0b1111, 2, 4, false, 0b11, 0},
                          {0b1001, 32, 4, false, 0b1001, 0},
                          {0b1001, 32, 32, true, 0b1001, ~0u}};
    for (const auto& [before, width, previousWidth, fill, after, newRow] : cases) {
        BitMatrix matrix(1);
        for (int column = 0; column < 4; ++column) {
            if (before >> column & 1) matrix.Set(column, 0);
        }
        matrix.Resize(2, width, previousWidth, fill);
        EXPECT_EQ(matrix.GetLine(0), after) << width;
        EXPECT_EQ(matrix.GetLine(1), newRow) << width;
    }
}

}  // namespace
