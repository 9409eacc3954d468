#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Basics/AssetReference.h"
#include "Core/Basics/Setup/SetupManager.h"
#include "Core/Texts/FontManager.h"
#include "Core/Texts/ILocalizationManager.h"
#include "Engine/Assets/TextAsset.h"
#include "Engine/Basics/Signal.h"

namespace Core {

/// A language and the file with its texts.
struct LocalizationData {
    DESCRIBED_STRUCT(LocalizationData)
    Core::Locale Locale = Core::Locale::EN;
    AssetReference<TextAsset> Asset;
    std::string GoogleID;  ///< the translators' document
};

/// The settings "settings/localization".
class LocalizationConfig final : public DataAsset {
    DESCRIBED(LocalizationConfig)
public:
    std::vector<LocalizationData> Localizations;

    /// Returns the entry of a language, or the first one if it is missing.
    const LocalizationData& Get(Locale locale) const;
};

/// A source of texts.
class ILocalizationProvider {
public:
    virtual ~ILocalizationProvider() = default;
    virtual Task<std::string> Load(Locale locale) = 0;  ///< returns a whole file for `Parse`, or an empty text
};

/// Reads the text files listed in the settings.
class LocalizationProvider final : public Object, public ILocalizationProvider {
    DESCRIBED(LocalizationProvider)
public:
    Task<std::string> Load(Locale locale) override;

private:
    LocalizationConfig* _config = nullptr;
};

/// The texts of the current language, and the means to change it.
class LocalizationManager final : public Object, public ILocalizationManager, public ISetupable, public IInitializable {
    DESCRIBED(LocalizationManager)
public:
    using Dictionary = std::map<std::string, std::string, std::less<>>;

    /// Reads lines like "level.caption = Level {0}". If a key occurs twice, the first text is used.
    static void Parse(std::string_view data, Dictionary& dictionary);

    Core::Locale Locale() const override { return _locale; }
    [[nodiscard]] Handle AddLocalizable(ILocalizable& localizable) override;
    std::string Localize(const LocalizationText& text) const override;

    /// Changes the language once its texts are loaded, and stores the choice.
    Task<> Apply(Core::Locale locale);

    /// Adds a provider, whose texts are used for all keys that have none yet. Ignores it if it has no texts.
    Task<> Register(ILocalizationProvider* provider);
    void Unregister(const ILocalizationProvider* provider);  ///< its texts remain until the language changes

    void Initialize() override;
    Task<bool> Setup() override;

private:
    std::string Fill(const std::string& text, const LocalizationParameters& parameters) const;
    Task<bool> ChangeLanguage(Core::Locale locale);

    std::vector<ILocalizationProvider*> _providers;
    FontManager* _fontManager = nullptr;
    LocalizationConfig* _config = nullptr;
    Core::Locale _locale = Language::Get();
    Core::Locale _requested = _locale;  // differs from `_locale` while its texts are loaded
    Dictionary _dictionary;
    Signal<> _localized;
};

}  // namespace Core
