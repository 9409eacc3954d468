#pragma once

#include <string>
#include <vector>

#include "Core/Texts/Locale.h"
#include "Engine/Assets/Assets.h"

namespace Core {

/// Fonts that a language needs beside the main one, the best first.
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

/// Chooses where letters come from that the main font doesn't have. Chinese and Japanese share characters that each
/// of them writes a little differently.
class FontManager final : public Object {
    DESCRIBED(FontManager)
public:
    /// A language without fallbacks leaves those of the last one.
    void SetupFontFallbacks(Locale locale);

private:
    FontConfig* _config = nullptr;
};

}  // namespace Core
