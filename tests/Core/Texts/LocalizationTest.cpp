/*
 * Tests the texts of the game from the file format to the screen: parsing, completeness of the
 * languages, choosing and changing the language, mirroring for Arabic, fonts and number formats.
 * Many tests share LocalizationTest, whose FakeTexts replaces the files and can hold an answer
 * back or fail. Its Start builds the container, so bindings and the first texts must be set before
 * it; afterwards Apply changes the language. Other tests use the project's own assets and fail
 * when those lack something.
 */
#include "Core/Texts/LocalizationManager.h"

#include <regex>
#include <set>

#include "Core/Basics/CheatList.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/Time/Time.h"
#include "Core/Texts/CompositeFormat.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Texts/RightToLeft.h"
#include "Engine/Assets/Template.h"
#include "Engine/Device/Device.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Text/Fonts.h"
#include "Support.h"

using namespace Core;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

LocalizationManager::Dictionary Parse(std::string_view data) {
    LocalizationManager::Dictionary dictionary;
    LocalizationManager::Parse(data, dictionary);
    return dictionary;
}

TEST(LocalizationFileTest, EachLineIsAKeyAndItsText) {
    // Leading equals signs are skipped, and a run of them after the key counts as one, so ==a==b
    // gives a and b. The blank in "a = =b" ends the run, which leaves =b as the text. When a key
    // is repeated, its first text stays.
    for (const auto& [line, key, text] : {std::tuple("a=b=c", "a", "b=c"),
                                          {"==a==b", "a", "b"},
                                          {"a = =b", "a", "=b"},
                                          {"a=  ", "a", ""},
                                          {"\u3000a b\t= c d \r\r\n", "a b", "c d"},
                                          {" #a=b", "#a", "b"},
                                          {R"(a=one\ntwo)", "a", "one\ntwo"},
                                          {"a=first\na=second", "a", "first"}}) {
        EXPECT_THAT(Parse(line), ElementsAre(Pair(key, text))) << line;
    }
    // Compare "a=" here with the line above that has blanks after the sign: blanks make an empty
    // text, while nothing at all makes no entry. A # starts a comment only in the first column,
    // since with a blank before it the same line yields the key #a.
    for (const char* line : {"", "a", "=a", "a=", "a=\r\n", "#a=b", "\n\n"})
        EXPECT_THAT(Parse(line), IsEmpty()) << line;
}

TEST(LocalizationFileTest, AllLanguagesHaveAllTexts) {
    // Compares the presence of {0} and {1} but not their order or number, which may differ between
    // languages.
    const auto placeholders = [](std::string_view text) {
        return std::pair(text.find("{0}") != text.npos, text.find("{1}") != text.npos);
    };
    const auto texts = [](const LocalizationData& language) { return Parse(language.Asset.Load()->text); };
    const auto config = Current<Assets>().Load<LocalizationConfig>("settings/localization");
    const auto first = texts(config->Localizations.front());
    for (const LocalizationData& language : config->Localizations) {
        const std::string name = EnumToText(language.Locale);
        auto own = texts(language);
        for (const auto& [key, text] : first) {
            // ASSERT leaves the test on a missing key, so own[key] below can't insert an empty
            // text and distort the size. Since the keys of the first language are all present by
            // the end, equal sizes mean equal sets of keys.
            ASSERT_TRUE(own.contains(key)) << name << " lacks the text " << key;
            EXPECT_EQ(placeholders(own[key]), placeholders(text))
                << name << " has other placeholders than the first language in " << key;
        }
        EXPECT_EQ(own.size(), first.size()) << name << " has texts that the first language lacks";
    }

    std::set<std::string> topics;
    // A topic is the start of a key up to and including its first dot, such as "lives." for
    // lives.title. It tells keys from other dotted strings, such as file names, which keyForm
    // matches as well.
    for (const auto& [key, text] : first) topics.insert(key.substr(0, key.find('.') + 1));
    const std::regex keyForm("[a-z_0-9]+(\\.[a-z0-9_-]+)+");
    // Walks a JSON tree and gets itself as a parameter, because a lambda can't call itself by
    // name. Plain strings count as references if they look like keys of a known topic; the Key of
    // a LocalizationModule is checked whatever its topic.
    const auto check = [&](const auto& self, const JsonTree& node, const std::string& address) -> void {
        if (const std::string key = node.is_string() ? node.get<std::string>() : ""; std::regex_match(key, keyForm))
            EXPECT_TRUE(first.contains(key) || !topics.contains(key.substr(0, key.find('.') + 1)))
                << address << " refers to a missing text: " << key;
        if (node.is_object() && node.contains("LocalizationModule")) {
            LocalizationText text;
            JsonForm<LocalizationText>::Read(node["LocalizationModule"].value("Key", JsonTree("")), text, {});
            // Inline parameters follow a colon, so the part before it is looked up. Without a
            // colon, find returns npos and the whole key is used.
            EXPECT_TRUE(!text.IsValid() || first.contains(text.Key.substr(0, text.Key.find(':'))))
                << address << " refers to a missing text: " << text.Key;
        }
        if (node.is_structured()) {
            for (const JsonTree& child : node) self(self, child, address);
        }
    };
    for (const Assets::Entry* entry : Current<Assets>().Under("")) {
        if (entry->file.extension() == ".json")
            check(check, JsonTree::parse(ReadFile(entry->file).value(), nullptr, true, true), entry->address);
    }
}

class FakeTexts final : public ILocalizationProvider {
public:
    std::map<Locale, std::string> files;
    // Holds the requests in the order they came, so a test can answer them by index in another
    // order.
    std::vector<std::pair<Locale, TaskSource<std::string>>> waiting;
    bool isSlow = false;
    std::optional<Locale> missing;

    Task<std::string> Load(Locale locale) override {
        // Comes before the check of isSlow, so a missing language fails at once even in slow mode.
        if (locale == missing) throw std::runtime_error("There is no such file");
        // A language without an entry gives an empty text instead of an error.
        if (!isSlow) return Done(files[locale]);
        waiting.emplace_back(locale, TaskSource<std::string>());
        return waiting.back().second.GetTask();
    }
};

class LocalizationTest : public testing::Test {
protected:
    LocalizationTest() {
        container->BindExternal<ILocalizationProvider>(texts);
        container->Bind<FontManager>();
        container->Bind<LocalizationManager>();
    }
    LocalizationManager& Start() {
        container->Build();
        return container->Resolve<LocalizationManager>();
    }
    SceneObject& Build(const char* json) { return Template(ParseJson(json)).Instantiate(nullptr, container.get()); }

    const LogLines log;
    FakeTexts texts;
    // Declared last and therefore released first, while the texts bound to it as an external
    // object still exist.
    std::shared_ptr<Container> container = Container::Create();
};

TEST_F(LocalizationTest, FillsPlaceholdersWithParameters) {
    texts.files[Locale::EN] =
        "plain = {0} stays\nlevel = Level {0}\norder = {1}, {0} and {{0}}\nguest = guest\n"
        "broken = {0} of {1}\nwrap = a&zwsp;b";
    LocalizationManager& manager = Start();
    // Drops what was logged up to here, so that the checks below see the lines of Localize alone.
    LogLines::others.clear();
    // Inline parameters follow a colon and are separated by semicolons; a final semicolon adds
    // none. They win over those of the object, so level:own with 12 gives "Level own". Doubled
    // braces become single ones, and an inserted text isn't formatted again, so the {0} from order
    // survives inside level. Without parameters a text isn't formatted, hence plain keeps its {0}.
    for (const auto& [text, shown] : std::initializer_list<std::pair<LocalizationText, const char*>>{
             {"", ""},
             {"plain", "{0} stays"},
             {{"level", {12}}, "Level 12"},
             {{"level", {0.1f}}, "Level 0.1"},
             {{"level", {LocalizationText("order", {"x", "guest"})}}, "Level guest, x and {0}"},
             {{"order", {"guest", LocalizationText("guest")}}, "guest, guest and {0}"},
             {"order:first;second;", "second, first and {0}"},
             {{"level:own", {12}}, "Level own"},
             {"wrap", "a\u200Bb"}}) {
        EXPECT_EQ(manager.Localize(text), shown) << text.Key;
    }
    EXPECT_THAT(LogLines::others, IsEmpty());
    // A missing key is shown itself, together with its inline part and with the entity replaced,
    // while the log names the bare key.
    EXPECT_EQ(manager.Localize("missing:1&wj;"), "missing:1\u2060");
    EXPECT_EQ(manager.Localize({"broken", {1}}), "{0} of {1}");
    EXPECT_THAT(LogLines::others, ElementsAre("EN: no localization for key: missing", HasSubstr("\"{0} of {1}\"")));
}

TEST_F(LocalizationTest, LocalizationTextsCanBeReadAndWritten) {
    const char* written = R"({"Key":"a","Parameters":[1,0.5,"b",{"Key":"c","Parameters":[]}]})";
    LocalizationText text;
    JsonForm<LocalizationText>::Read(ParseJson(written), text, {});
    ASSERT_EQ(text.Parameters.size(), 4u);
    EXPECT_EQ(std::get<3>(text.Parameters[3].Value)->Key, "c");
    EXPECT_EQ(FormatJson(JsonForm<LocalizationText>::Write(text, {})), written);
    // Reads into the object that still has four parameters. They must be dropped, or the text
    // couldn't be written back as a plain string.
    JsonForm<LocalizationText>::Read("title", text, {});
    EXPECT_EQ(JsonForm<LocalizationText>::Write(text, {}), "title");
}

TEST(LanguageTest, IsThatOfTheDeviceUnlessAnotherIsSelected) {
    // Russian can be selected but isn't taken from the device: ru gives EN here, while Set with RU
    // works below.
    for (const auto& [device, locale] : {std::pair("de", Locale::DE),
                                         {"zh", Locale::ZH},
                                         {"ar", Locale::AR},
                                         {"ru", Locale::EN},
                                         {"pl", Locale::EN},
                                         {"", Locale::EN}}) {
        Current<DeviceFacts>().language = device;
        EXPECT_EQ(Language::Get(), locale) << device;
    }
    Language::Set(Locale::RU);
    EXPECT_EQ(Language::Get(), Locale::RU);
    // The saved name fits no language, and the device language has been empty since the end of the
    // loop, so the result is EN.
    Current<Preferences>().Set("System.Language.Default", "Klingon");
    EXPECT_EQ(Language::Get(), Locale::EN);
}

TEST_F(LocalizationTest, ChangingTheLanguageUpdatesVisibleTexts) {
    texts.files = {{Locale::EN, "hello = Hello {0}\ntime.hour = {0} h"},
                   {Locale::DE, "hello = Hallo {0}\ntime.hour = {0} Std"}};
    LocalizationManager& manager = Start();
    SceneObject& object = Build(R"({
        "components": { "Label": {}, "LocalizationModule": { "Key": "hello", "OnLocalized": [{ "#Mark.SetActive": true }] } },
        "children": [{ "name": "Mark", "active": false }] })");
    EXPECT_TRUE(object.Find("Mark")->IsActiveSelf());
    // Refers to the text inside the label and so shows later changes; it must not be read after
    // Destroy.
    const std::string& shown = object.Get<Label>()->Text;
    LocalizationModule& module = *object.Get<LocalizationModule>();
    EXPECT_EQ(shown, "Hello {0}");
    module.UpdateParameters({"Ada"});
    EXPECT_EQ(shown, "Hello Ada");
    EXPECT_TRUE(manager.Apply(Locale::DE).HasSucceeded());
    EXPECT_EQ(shown, "Hallo Ada");
    // 7200 seconds are 2 hours, and the unit comes from time.hour in the new language.
    EXPECT_EQ(Time::SingleFormat(7200), "2 Std");
    EXPECT_EQ(Language::Get(), Locale::DE);

    // A text set directly isn't looked up as a key, so it survives the change of language as it
    // is.
    module.UpdateText("9,99 €");
    manager.Apply(Locale::EN).Forget();
    EXPECT_EQ(shown, "9,99 €");
    object.Destroy();
    // One more change after Destroy checks that the manager can go on without the destroyed
    // module.
    manager.Apply(Locale::DE).Forget();
}

TEST_F(LocalizationTest, LastChosenLanguageWins) {
    texts.files[Locale::EN] = "a = English";
    LocalizationManager& manager = Start();
    texts.isSlow = true;
    manager.Apply(Locale::DE).Forget();
    manager.Apply(Locale::FR).Forget();
    EXPECT_EQ(manager.Localize("a"), "English") << "The old language should stay until the new texts are loaded";
    // The answers arrive in reverse order. German was requested first and comes last, so neither
    // its text for a nor its extra key b may appear.
    texts.waiting[1].second.TrySet("a = French");
    texts.waiting[0].second.TrySet("a = German\nb = German");
    EXPECT_EQ(manager.Localize("a"), "French");
    EXPECT_EQ(manager.Localize("b"), "b");
}

TEST_F(LocalizationTest, MissingLanguageIsNeitherAppliedNorSaved) {
    const auto config = std::make_shared<LocalizationConfig>();
    config->Localizations = {{Locale::EN, {}}, {Locale::DE, {}}};
    // Must be bound before Start, which builds the container.
    container->BindInstance(config);
    texts.files = {{Locale::EN, "a = English"}, {Locale::FR, "a = French"}};
    texts.missing = Locale::DE;
    Language::Set(Locale::DE);  // as saved by a version that had this language
    LocalizationManager& manager = Start();
    EXPECT_TRUE(manager.Setup().Result());
    // The saved German can't be loaded, so English is used, yet the saved choice isn't
    // overwritten. That differs from Apply, which saves a language once it has loaded.
    EXPECT_EQ(manager.Localize("a"), "English");
    EXPECT_EQ(manager.Locale(), Locale::EN);
    EXPECT_EQ(Language::Get(), Locale::DE)
        << "The chosen language should stay saved, in case a later version has it again";

    EXPECT_TRUE(manager.Apply(Locale::FR).HasSucceeded());
    // Runs twice, because a failed request that left German marked as current would make the
    // second one seem done.
    for (int time = 0; time < 2; ++time) EXPECT_THROW(manager.Apply(Locale::DE).Result(), std::runtime_error);
    EXPECT_EQ(manager.Localize("a"), "French");
    EXPECT_EQ(Language::Get(), Locale::FR);
}

TEST_F(LocalizationTest, LaterProvidersOnlyAddTexts) {
    texts.files[Locale::EN] = "a = first";
    LocalizationManager& manager = Start();
    FakeTexts more, nothing;
    more.files = {{Locale::EN, "a = second\nb = second"}, {Locale::DE, "b = German"}};
    nothing.files[Locale::EN] = " \n";
    manager.Register(&more).Forget();
    manager.Register(&nothing).Forget();
    // The earlier provider keeps a, and the later one fills the gap at b.
    EXPECT_EQ(manager.Localize("a"), "first");
    EXPECT_EQ(manager.Localize("b"), "second");
    // From here on this provider leaves requests unanswered, so the German text for b shows that
    // the change doesn't wait for it.
    nothing.isSlow = true;
    manager.Apply(Locale::DE).Forget();
    EXPECT_EQ(manager.Localize("b"), "German");
    manager.Unregister(&more);
}

TEST_F(LocalizationTest, ProviderRegisteredDuringAChangeLoadsTheNewLanguage) {
    LocalizationManager& manager = Start();
    FakeTexts late;
    late.isSlow = true;
    manager.Register(&late).Forget();
    texts.isSlow = true;
    manager.Apply(Locale::DE).Forget();
    // Answers the request made before the change to German began. The provider is then asked a
    // second time, and its English text isn't used.
    late.waiting[0].second.TrySet("a = English");
    ASSERT_EQ(late.waiting.size(), 2u);
    late.waiting[1].second.TrySet("a = German");
    EXPECT_EQ(manager.Localize("a"), "a");  // two languages are never mixed
    texts.isSlow = late.isSlow = false;
    late.files[Locale::DE] = "a = German";
    // The empty answer of the first provider completes the change. Until then the German text of
    // the other provider stayed hidden, as the check above shows.
    texts.waiting[0].second.TrySet("");
    EXPECT_EQ(manager.Localize("a"), "German");
}

TEST_F(LocalizationTest, ArabicMirrorsTheInterface) {
    LocalizationManager& manager = Start();
    SceneObject& row = Build(R"({
        "scale": [2, 1], "components": { "RTLTransform": {}, "RTLChildOrder": {} },
        "children": [ { "name": "A" }, { "name": "B" },
                      { "name": "C", "components": { "NonMirrored": { "Scale": [3, 1] } } } ]
    })");
    SceneObject& readable = *row.Find("C");
    const auto layout = [&] {
        std::string names;
        for (const auto& child : row.Children()) names += child->Name;
        return std::pair(names, row.GetTransform().LocalScale().x);
    };
    manager.Apply(Locale::DE).Forget();
    EXPECT_THAT(layout(), Pair("ABC", 2.0f));
    manager.Apply(Locale::AR).Forget();
    EXPECT_THAT(layout(), Pair("CBA", -2.0f));
    Current<Loop>().Step(0);
    // C sits under a row with x = -2, so its own 3 turns into -3: the two signs cancel, and its
    // content reads normally. Outside the row it gets 3 back.
    EXPECT_EQ(readable.GetTransform().LocalScale().x, -3);
    readable.SetParent(nullptr);
    EXPECT_EQ(readable.GetTransform().LocalScale().x, 3);
    manager.Apply(Locale::EN).Forget();
    // C has left the row above, hence AB.
    EXPECT_THAT(layout(), Pair("AB", 2.0f));
}

TEST_F(LocalizationTest, TextIsReadableInAMirroredObjectThatStartsAtZeroScale) {
    Start().Apply(Locale::AR).Forget();
    const SceneObject& mirrored = Build(R"({
        "components": { "RTLTransform": {} },
        "children": [ { "name": "Window", "scale": [0, 0], "children": [ { "name": "Text", "components": { "NonMirrored": {} } } ] } ]
    })");
    Current<Loop>().Step(0);
    // Window has scale 0, so the product of the scales up to the root is 0 and its sign says
    // nothing about mirroring. The text must get its -1 all the same, ready for when the window
    // grows.
    EXPECT_EQ(mirrored.Find("Window/Text")->GetTransform().LocalScale().x, -1);
}

TEST_F(LocalizationTest, ArabicRowsStartAtTheRight) {
    LocalizationManager& manager = Start();
    const SceneObject& row = Build(R"({
        "size": [400, 100], "components": { "RTLPositions": {} },
        "children": [ { "name": "Icon", "at": [50, 50], "size": [60, 60] }, { "name": "Middle", "at": [203, 50] },
                      { "name": "Text", "stretch": [100, 0, 20, 0], "components": { "Label": { "Alignment": [0, 0.5] } } } ]
    })");
    // The row is 400 wide with its origin in the middle, so adding 200 gives the distance from its
    // left edge. For the icon that is 50 - 30 = 20.
    const auto leftEdge = [&](const char* name) {
        const Transform& transform = row.Find(name)->GetTransform();
        return transform.LocalPosition().x + transform.LocalRect().min.x + 200;
    };
    const auto layout = [&] { return std::vector{leftEdge("Icon"), leftEdge("Middle"), leftEdge("Text")}; };
    EXPECT_THAT(layout(), ElementsAre(20, 153, 100));
    manager.Apply(Locale::AR).Forget();
    // The icon moves to 400 - 20 - 60 = 320. Middle is centred at 203 of 400, close enough to the
    // centre to stay at 153 instead of moving to 147. Text swaps its margins of 100 and 20 and so
    // starts at 20.
    EXPECT_THAT(layout(), ElementsAre(320, 153, 20));
    EXPECT_EQ(row.Find("Text")->Get<Label>()->Alignment.x, 1);
    manager.Apply(Locale::EN).Forget();
    EXPECT_THAT(layout(), ElementsAre(20, 153, 100));
}

TEST_F(LocalizationTest, ArabicGridsStartAtTheRight) {
    LocalizationManager& manager = Start();
    const SceneObject& grid = Build(R"({
        "size": [300, 200], "components": { "RTLPositions": {}, "GridLayout": {} },
        "children": [ { "name": "1", "size": [9, 9] }, { "name": "2", "size": [9, 9] }, { "name": "3", "size": [9, 9] },
                      { "name": "4", "size": [9, 9] } ]
    })");
    const auto layout = [&] {
        // The step lets the grid place its cells before their positions are read.
        Current<Loop>().Step(0);
        std::vector<float> positions;
        for (const auto& cell : grid.Children()) positions.push_back(cell->GetTransform().LocalPosition().x);
        return positions;
    };
    // Three columns of 100 fit into the width of 300, with centres at -100, 0 and 100, and the
    // fourth cell starts a second row. Arabic flips the sign of x, so that cell starts at the
    // right as well.
    EXPECT_THAT(layout(), ElementsAre(-100, 0, 100, -100));
    manager.Apply(Locale::AR).Forget();
    EXPECT_THAT(layout(), ElementsAre(100, 0, -100, 100));
}

TEST(LocalizationCheatsTest, TestersCanSelectTheLanguage) {
    Current<DeviceFacts>().language = "fr";
    const auto container = Container::Create();
    InstallProject(*container);
    auto& manager = container->Resolve<LocalizationManager>();
    manager.Initialize();
    const auto provider = container->Make(*Classes::Find("LocalizationCheats"));
    const CheatItems page = dynamic_cast<ICheatProvider&>(*provider).Cheats().at(0).Cheats;
    const auto group = std::dynamic_pointer_cast<CheatItem::GroupH>(page.at(0));
    const auto press = [&](std::string_view label) {
        for (const auto& cheat : group->Cheats) {
            // The cast is unchecked, so this group may hold nothing but buttons.
            if (static_cast<CheatItem::Button&>(*cheat).Label == label) cheat->Execute({});
        }
    };
    EXPECT_EQ(group->Title, "!FR");
    press("DE");
    EXPECT_EQ(group->Title, "!DE");
    EXPECT_EQ(manager.Localize("lives.title"), "Leben");
    // X drops the selection, so the device decides again, and the language follows when the device
    // changes to Spanish below.
    press("X");
    EXPECT_EQ(group->Title, "!FR");
    Current<DeviceFacts>().language = "es";
    EXPECT_EQ(Language::Get(), Locale::ES);
}

TEST(FontFallbackTest, JapaneseTextUsesJapaneseGlyphs) {
    // This character has one code point but different shapes in Chinese and Japanese, so the face
    // chosen for it tells which fallback comes first.
    const auto face = [] { return Current<Fonts>().Shape("Quicksand Bold", U"直", false).at(0).face; };
    const FontFace* chinese = face();
    const auto container = Container::Create();
    InstallProject(*container);
    container->Resolve<FontManager>().SetupFontFallbacks(Locale::JA);
    const FontFace* japanese = face();
    EXPECT_NE(japanese, chinese);
    container->Resolve<FontManager>().SetupFontFallbacks(Locale::EN);
    // Switching to English leaves the Japanese face in place, while Chinese brings the first one
    // back.
    EXPECT_EQ(face(), japanese);
    container->Resolve<FontManager>().SetupFontFallbacks(Locale::ZH);
    EXPECT_EQ(face(), chinese);

    const LogLines log;
    const auto config = std::make_shared<FontConfig>();
    config->MainFont = "Quicksand Bold";
    config->Fallbacks = {{Locale::KO, {"Grandma's Hand", ""}}};
    const auto other = Container::Create();
    other->BindInstance(config);
    // Neither fallback can be loaded, the second having an empty name. Both cases are logged, and
    // nothing is thrown.
    other->Make<FontManager>()->SetupFontFallbacks(Locale::KO);
    EXPECT_THAT(log.errors, testing::IsSupersetOf({"[FontManager] Can't load font 'Grandma's Hand'",
                                                   "[FontManager] LoadFont: assetRef == null"}));
}

TEST(CompositeFormatTest, FormatsPlaceholdersAndRejectsInvalidOnes) {
    // Halves round away from zero: 0.25 becomes 0.3 and -0.25 becomes -0.3, and a result of zero
    // loses its minus, as with -0.4. A positive width pads on the left, a negative one on the
    // right, and D3 counts digits without the sign. The integer of 19 digits is beyond 2^53, so
    // formatting it by way of a double would change its last digits.
    const std::tuple<const char*, std::variant<std::string, int64_t, double>, const char*> cases[] = {
        {"{0}", 12, "12"},
        {"{0}", 0.5, "0.5"},
        {"{0,4}|", 7, "   7|"},
        {"{0,-4}|", "ab", "ab  |"},
        {"{0:P0}", 0.575, "58%"},
        {"{0:P0}", 12.5, "1,250%"},
        {"{0:D3}", -7, "-007"},
        {"{0:F1}", 0.25, "0.3"},
        {"{0:F1}", -0.25, "-0.3"},
        {"{0:N0}", 1234567, "1,234,567"},
        {"{0:N1}", -123.45, "-123.5"},
        {"{0:F0}", -0.4, "0"},
        {"{0:N0}", int64_t{1234567890123456789}, "1,234,567,890,123,456,789"},
        {"{0:F2}", -12, "-12.00"},
        {"{0:F0}", 1234567890123456.0, "1234567890123456"},
        {"{0:00.0}", 3.14, "03.1"},
        {"{{{0}}}", 1, "{1}"},
    };
    for (const auto& [text, value, expected] : cases) EXPECT_EQ(FormatComposite(text, {value}), expected) << text;
    // There is one argument, so {1} is out of range; the other texts are malformed or use an
    // unknown format such as Q.
    for (const char* text : {"{1}", "{", "}", "{0", "{x}", "{0,w}", "{0:Q}", "{}"})
        EXPECT_THROW(FormatComposite(text, {1}), std::invalid_argument) << text;
}

}  // namespace
