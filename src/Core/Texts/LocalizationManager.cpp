/*
 * Keeps the texts of one language in a dictionary, and fills their placeholders on request. A
 * change of language first loads a file from each provider, and only then replaces the dictionary,
 * the fonts and the time units, and notifies the listeners. `_requested` is the language being
 * loaded and `_locale` the one in use; loads that overlap compare them after waiting, to find out
 * whether their result is still wanted. Providers can join or leave at any time, even during a
 * load.
 */
#include "Core/Texts/LocalizationManager.h"

#include <fmt/format.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/TextExtensions.h"
#include "Core/Basics/Time/Time.h"
#include "Core/Texts/CompositeFormat.h"
#include "Engine/Basics/Strings.h"

namespace Core {

DESCRIBE(LocalizationData) {
    is.Stored<&LocalizationData::Locale>("Locale");
    is.Stored<&LocalizationData::Asset>("Asset");
    is.Stored<&LocalizationData::GoogleID>("GoogleID");
}
DESCRIBE(LocalizationConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/localization"});
    is.Stored<&LocalizationConfig::Localizations>("Localizations");
}
DESCRIBE(LocalizationProvider) {
    is.A<ILocalizationProvider>();
    is.Marked(Service{});
    is.Injected<&LocalizationProvider::_config>(Optional);
}
DESCRIBE(LocalizationManager) {
    is.A<ILocalizationManager>();
    is.A<ISetupable>();
    is.A<IInitializable>();
    is.Marked(Service{});
    is.Marked(SetupAttribute{.Grant = {SetupID::Localization}});
    // The injected providers come first in the list and `Register` appends others, so the injected
    // ones win when both have a text for a key.
    is.Injected<&LocalizationManager::_providers, &LocalizationManager::_fontManager>();
    is.Injected<&LocalizationManager::_config>(Optional);
}

// ---- Files ---------------------------------------------------------------------------------------------------------

const LocalizationData& LocalizationConfig::Get(Locale locale) const {
    // An empty list has no first entry to fall back on, so `at` throws.
    const auto found = std::ranges::find(Localizations, locale, &LocalizationData::Locale);
    return found != Localizations.end() ? *found : Localizations.at(0);
}

/// Loads without waiting for the next frame, so that the texts are available before the first screen.
Task<std::string> LocalizationProvider::Load(Locale locale) {
    return Done(_config ? _config->Get(locale).Asset.Load()->text : "");
}

namespace {

// Works on whole characters rather than bytes, so that blanks outside ASCII are removed too. The
// search from the back stops at `begin`, which makes a text of blanks empty.
std::string Trim(std::string_view text) {
    const std::u32string characters = ToCharacters(text);
    const auto isBlank = [](char32_t character) { return u_isUWhiteSpace(static_cast<UChar32>(character)) != 0; };
    const auto begin = std::ranges::find_if_not(characters, isBlank);
    const auto end = std::find_if_not(characters.rbegin(), std::make_reverse_iterator(begin), isBlank).base();
    return ToUtf8({begin, end});
}

// Keeps empty parts between separators: "a;;b" gives three parts. An empty text gives none.
std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (const auto part : text | std::views::split(separator)) parts.emplace_back(part.begin(), part.end());
    return parts;
}

}  // namespace

void LocalizationManager::Parse(std::string_view data, Dictionary& dictionary) {
    for (std::string line : Split(data, '\n')) {
        // Must come before the search for the text, or "key=" with a Windows line ending would
        // count as having one.
        if (line.ends_with('\r')) line.pop_back();
        // In "a = b = c" the key ends at 2 and the text begins at 3, so the key is "a" and the
        // text "b = c". Lines without "=" or with nothing after it leave `textBegin` at `npos` and
        // are skipped.
        const size_t keyBegin = line.find_first_not_of('=');
        const size_t keyEnd = line.find('=', keyBegin);
        const size_t textBegin = line.find_first_not_of('=', keyEnd);
        if (line.starts_with('#') || textBegin == std::string::npos) continue;
        const std::string key = Trim(line.substr(keyBegin, keyEnd - keyBegin));
        // Trimming comes before decoding, so that line breaks written at the ends of a text
        // survive.
        dictionary.try_emplace(key, DecodeNewLines(Trim(line.substr(textBegin))));
    }
}

// ---- Texts ---------------------------------------------------------------------------------------------------------

std::string LocalizationManager::Localize(const LocalizationText& text) const {
    if (!text.IsValid()) return "";
    std::string key = text.Key;
    LocalizationParameters parameters = text.Parameters;
    if (key.find(':') != std::string::npos) {
        const std::vector<std::string> parts = Split(text.Key, ':');
        // The second part exists, since the key contains a colon. "level.caption:12;hard" gives
        // the key "level.caption" and the values "12" and "hard", which replace any parameters
        // passed separately.
        const std::vector<std::string> values = Split(parts[1], ';');
        key = parts[0];
        parameters.assign(values.begin(), values.end());
    }
    const auto found = _dictionary.find(key);
    if (found == _dictionary.end()) {
        Log::Warning("{}: no localization for key: {}", EnumToText(_locale), key);
        return ReplaceZWSP(text.Key);
    }
    // Without parameters the text isn't formatted, so its braces are shown as they are.
    return ReplaceZWSP(parameters.empty() ? found->second : Fill(found->second, parameters));
}

// Turns each parameter into a value that the formatter accepts. A nested text is translated by
// `Localize`, which may call this method again for its own parameters.
std::string LocalizationManager::Fill(const std::string& text, const LocalizationParameters& parameters) const {
    std::vector<std::variant<std::string, int64_t, double>> values;
    for (const LocalizationParameter& parameter : parameters) {
        std::visit(
            [&]<class T>(const T& value) {
                if constexpr (std::is_same_v<T, std::shared_ptr<const LocalizationText>>)
                    values.emplace_back(Localize(*value));
                else if constexpr (std::is_same_v<T, float>)
                    values.emplace_back(std::stod(fmt::format("{}", value)));  // 0.1, not 0.10000000149
                else
                    values.emplace_back(value);
            },
            parameter.Value);
    }
    // A mistake in a translation must not stop the screen that shows it, so the text appears with
    // its placeholders.
    try {
        return FormatComposite(text, values);
    } catch (const std::invalid_argument& error) {
        Log::Warning("{}: \"{}\" can't be formatted: {}", EnumToText(_locale), text, error.what());
        return text;
    }
}

// Only a reference is kept, so the object must live at least as long as the handle.
Handle LocalizationManager::AddLocalizable(ILocalizable& localizable) {
    return _localized.Listen([&localizable] { localizable.Localize(); });
}

// ---- The language --------------------------------------------------------------------------------------------------

/// Loads the texts early, because the screen that is shown while services start needs them.
void LocalizationManager::Initialize() { Setup().Forget(); }

/// Loads the texts of the player's language. If that fails, uses the first language, but keeps the player's choice for
/// the next start.
Task<bool> LocalizationManager::Setup() {
    try {
        co_await ChangeLanguage(_locale);
        co_return true;
    } catch (const std::exception& error) {
        // There is nothing else to try if the first language is the one that failed. The second
        // attempt stands after the block because a handler can't contain `co_await`.
        if (!_config || _config->Localizations.at(0).Locale == _locale) throw;
        Log::Error("{}: {}", EnumToText(_locale), error.what());
    }
    co_await ChangeLanguage(_config->Localizations.at(0).Locale);
    co_return true;
}

/// Changes the language once all its texts are loaded. Returns false if another language was requested meanwhile.
Task<bool> LocalizationManager::ChangeLanguage(Core::Locale locale) {
    _requested = locale;
    // After a failure this allows the same language to be requested again, which `Apply` would
    // otherwise ignore. If a newer request has replaced this one, it is left alone.
    const Finally resetRequest([&] {
        if (_requested == locale) _requested = _locale;
    });
    std::vector<ILocalizationProvider*> providers;
    std::vector<std::string> files;
    do {  // another provider may have been registered meanwhile
        // The list is copied, because `Register` and `Unregister` can change the original during
        // the wait. If it differs afterwards, all files are loaded again.
        providers = _providers;
        std::vector<Task<std::string>> loads;
        for (ILocalizationProvider* provider : providers) loads.push_back(provider->Load(locale));
        files = co_await WhenAll(std::move(loads));
        if (_requested != locale) co_return false;
    } while (providers != _providers);

    // Nothing below waits, so other tasks don't meet the new language with the old texts.
    _locale = locale;
    _dictionary.clear();
    for (const std::string& file : files) Parse(file, _dictionary);
    _fontManager->SetupFontFallbacks(locale);
    // These lookups need the new dictionary, and must precede the signal, because listeners may
    // format times.
    Time::SetLiteral(TimeInterval::Day, Localize("time.day"));
    Time::SetLiteral(TimeInterval::Hour, Localize("time.hour"));
    Time::SetLiteral(TimeInterval::Minute, Localize("time.minute"));
    Time::SetLiteral(TimeInterval::Second, Localize("time.second"));
    _localized();
    co_return true;
}

// Compares with the requested language, not the current one. If German is loading while English is
// shown, a second request for German does nothing, but one for English makes the German load give
// up. The choice is stored only after success.
Task<> LocalizationManager::Apply(Core::Locale locale) {
    if (locale != _requested && co_await ChangeLanguage(locale)) Language::Set(locale);
}

Task<> LocalizationManager::Register(ILocalizationProvider* provider) {
    Core::Locale locale;
    std::string text;
    do {  // the language may change meanwhile
        locale = _requested;
        text = co_await provider->Load(locale);
    } while (locale != _requested);
    if (Trim(text).empty()) co_return;
    _providers.push_back(provider);
    if (locale != _locale) co_return;  // `ChangeLanguage` is loading that language, and will include this provider
    // The dictionary isn't cleared: `Parse` adds just the keys that are still missing.
    Parse(text, _dictionary);
    _localized();
}

// A language change that is loading notices the shorter list and starts again without this
// provider.
void LocalizationManager::Unregister(const ILocalizationProvider* provider) { std::erase(_providers, provider); }

}  // namespace Core
