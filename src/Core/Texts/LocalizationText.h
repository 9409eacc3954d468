#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "Core/Core.h"

namespace Core {

class LocalizationText;

/// A value for a placeholder in a text: a literal text, a number, or another localized text.
class LocalizationParameter {
public:
    LocalizationParameter() = default;
    LocalizationParameter(std::string literal) : Value(std::move(literal)) {}
    LocalizationParameter(const char* literal) : Value(std::string(literal)) {}
    LocalizationParameter(std::integral auto number) : Value(static_cast<int64_t>(number)) {}
    LocalizationParameter(std::floating_point auto number) : Value(static_cast<float>(number)) {}
    LocalizationParameter(LocalizationText text);

    std::variant<std::string, int64_t, float, std::shared_ptr<const LocalizationText>> Value;
};
using LocalizationParameters = std::vector<LocalizationParameter>;

/// A localized text, given by its key. It is only translated when it is shown, so code that passes it on needs no
/// language.
///
///     LocalizationText("lives.title")
///     LocalizationText("level.caption", {12})    // "Level {0}"
///
/// In JSON it is the key alone, or { "Key": "level.caption", "Parameters": [12] }.
class LocalizationText {
    DESCRIBED_STRUCT(LocalizationText)
public:
    LocalizationText() = default;
    LocalizationText(std::string key, LocalizationParameters parameters = {})
        : Key(std::move(key)), Parameters(std::move(parameters)) {}
    LocalizationText(const char* key, LocalizationParameters parameters = {})
        : LocalizationText(std::string(key), std::move(parameters)) {}

    std::string Key;
    LocalizationParameters Parameters;

    bool IsValid() const { return !Key.empty(); }
};

inline LocalizationParameter::LocalizationParameter(LocalizationText text)
    : Value(std::make_shared<const LocalizationText>(std::move(text))) {}

}  // namespace Core

template<> struct Engine::JsonForm<Core::LocalizationText> {
    static JsonTree Write(const Core::LocalizationText& text, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::LocalizationText& text, const JsonMode& mode);
};

template<> struct Engine::JsonForm<Core::LocalizationParameter> {
    static JsonTree Write(const Core::LocalizationParameter& parameter, const JsonMode& mode);
    static void Read(const JsonTree& json, Core::LocalizationParameter& parameter, const JsonMode& mode);
};
