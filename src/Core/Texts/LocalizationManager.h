#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Basics/Assets/AssetReference.h"
#include "Core/Basics/Cheats/CheatList.h"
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

    /// The first one when the language is not there.
    const LocalizationData& Get(Locale locale) const;
};

/// A source of texts.
class ILocalizationProvider {
public:
    virtual ~ILocalizationProvider() = default;
    virtual Task<std::string> Load(Locale locale) = 0;  ///< a whole file, or nothing
};

/// Reads the files that the settings name.
class LocalizationProvider final : public Object, public ILocalizationProvider {
    DESCRIBED(LocalizationProvider)
public:
    Task<std::string> Load(Locale locale) override;

private:
    LocalizationConfig* _config = nullptr;
};

/// Holds all texts of the current language.
class LocalizationManager final : public Object,
                                  public ILocalizationManager,
                                  public ISetupable,
                                  public IInitializable,
                                  public ICheatProvider {
    DESCRIBED(LocalizationManager)
public:
    using Dictionary = std::map<std::string, std::string, std::less<>>;

    /// Reads lines like "level.caption = Level {0}". Of two with the same key the first one counts.
    static void Parse(std::string_view data, Dictionary& dictionary);

    Core::Locale Locale() const override { return _locale; }
    [[nodiscard]] Handle AddLocalizable(ILocalizable& localizable) override;
    std::string Localize(const LocalizationText& text) const override;

    /// Changes the language, and remembers it, once its texts are there.
    Task<> Apply(Core::Locale locale);

    /// More texts for the keys that have none yet. A provider without texts is not kept.
    Task<> Register(ILocalizationProvider* provider);
    void Unregister(const ILocalizationProvider* provider);  ///< its texts stay until the language changes

    void Initialize() override;
    Task<bool> Setup() override;
    std::vector<CheatList> Cheats() override;

private:
    std::string Fill(const std::string& text, const LocalizationParameters& parameters) const;
    Task<bool> Speak(Core::Locale locale);
    Task<> FollowDevice();

    std::vector<ILocalizationProvider*> _providers;
    FontManager* _fontManager = nullptr;
    LocalizationConfig* _config = nullptr;
    Core::Locale _locale = Language::Get();
    Core::Locale _wanted = _locale;  // the last one that was asked for
    Dictionary _dictionary;
    Signal<> _localized;
    std::weak_ptr<CheatItem> _cheat;
};

}  // namespace Core
