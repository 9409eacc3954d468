#pragma once

#include <string>

#include "Core/Texts/Locale.h"
#include "Core/Texts/LocalizationText.h"

namespace Core {

/// Shows something that depends on the language.
class ILocalizable {
public:
    virtual ~ILocalizable() = default;
    virtual void Localize() = 0;  ///< the language has changed
};

/// The texts of the game in the player's language.
class ILocalizationManager {
public:
    virtual ~ILocalizationManager() = default;
    virtual Core::Locale Locale() const = 0;

    /// Tells it every new language while the handle lives.
    [[nodiscard]] virtual Handle AddLocalizable(ILocalizable& localizable) = 0;

    /// A key that has no text is shown as it is. One like "level.caption:12;hard" brings its own parameters.
    virtual std::string Localize(const LocalizationText& text) const = 0;
};

}  // namespace Core
