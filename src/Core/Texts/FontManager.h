#pragma once

#include <string>
#include <vector>

#include "Core/Texts/Locale.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// Fonts that a language needs in addition to the main font, the best first.
struct FontFallback {
    DESCRIBED_STRUCT(FontFallback)
    Core::Locale Locale = Core::Locale::EN;
    std::vector<std::string> Fonts;
};

/// The settings "settings/fonts".
class FontConfig final : public DataAsset {
    DESCRIBED(FontConfig)
public:
    std::string MainFont;
    std::vector<FontFallback> Fallbacks;
};

/// Selects the fonts for characters that the main font lacks. They depend on the language: Chinese and Japanese share
/// characters, but write some of them differently.
class FontManager final : public Object {
    DESCRIBED(FontManager)
public:
    /// Activates the fallback fonts of a language. If it has none, the previous ones stay active.
    void SetupFontFallbacks(Locale locale);

private:
    FontConfig* _config = nullptr;
};

}  // namespace Core
