/*
 * Applies the fallback fonts that the settings list for a locale to the main font. Without
 * settings, or without an entry for the locale, it returns and leaves the fonts as they are.
 */
#include "Core/Texts/FontManager.h"

#include <algorithm>

#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Text/Fonts.h"

namespace Core {

DESCRIBE(FontFallback) {
    is.Stored<&FontFallback::Locale>("Locale");
    is.Stored<&FontFallback::Fonts>("Fonts");
}
DESCRIBE(FontConfig) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/fonts"});
    is.Stored<&FontConfig::MainFont>("MainFont");
    is.Stored<&FontConfig::Fallbacks>("Fallbacks");
}
DESCRIBE(FontManager) {
    is.Injected<&FontManager::_config>(Optional);
    is.Marked(Service{});
}

void FontManager::SetupFontFallbacks(Locale locale) {
    if (!_config) return;
    // Compares only the `Locale` of each entry. If a locale is listed twice, the first entry is
    // used.
    const auto fallback = std::ranges::find(_config->Fallbacks, locale, &FontFallback::Locale);
    if (fallback == _config->Fallbacks.end()) return;
    // Each font returned here is logged as an error, with a separate message for an empty name.
    for (const std::string& font : Current<Fonts>().SetFallbacks(_config->MainFont, fallback->Fonts)) {
        if (font.empty())
            Log::Error("[FontManager] LoadFont: assetRef == null");
        else
            Log::Error("[FontManager] Can't load font '{}'", font);
    }
}

}  // namespace Core
