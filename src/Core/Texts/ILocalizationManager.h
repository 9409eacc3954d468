#pragma once

#include <string>

#include "Core/Texts/Locale.h"
#include "Core/Texts/LocalizationText.h"

namespace Core {

/// An object that shows something in the player's language.
class ILocalizable {
public:
    virtual ~ILocalizable() = default;
    virtual void Localize() = 0;  ///< called when the language has changed
};

/// The game's texts in the player's language.
class ILocalizationManager {
public:
    virtual ~ILocalizationManager() = default;
    virtual Core::Locale Locale() const = 0;

    /// Calls the object's `Localize` whenever the language or its texts change, while the handle lives.
    [[nodiscard]] virtual Handle AddLocalizable(ILocalizable& localizable) = 0;

    /// Returns the text of a key, with its parameters filled in. A key without a text is returned unchanged. The key
    /// may contain the parameters: "level.caption:12;hard".
    virtual std::string Localize(const LocalizationText& text) const = 0;
};

}  // namespace Core
