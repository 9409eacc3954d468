/*
 * Converts localized texts and their parameters to JSON and back. The JSON type alone tells what a
 * parameter is, so reading and writing must agree on it.
 */
#include "Core/Texts/LocalizationText.h"

namespace Core {

DESCRIBE(LocalizationText) {
    is.Stored<&LocalizationText::Key>("Key");
    is.Stored<&LocalizationText::Parameters>("Parameters");
}

}  // namespace Core

namespace Engine {

using Core::LocalizationParameter;
using Core::LocalizationText;

JsonTree JsonForm<LocalizationText>::Write(const LocalizationText& text, const JsonMode& mode) {
    // The short form loses nothing, because `Read` takes a plain string as a key without
    // parameters.
    return text.Parameters.empty() ? JsonTree(text.Key)
                                   : Detail::WriteDescribed(LocalizationText::Class(), &text, mode);
}

void JsonForm<LocalizationText>::Read(const JsonTree& json, LocalizationText& text, const JsonMode& mode) {
    // Resets the text first, so that fields absent from the JSON don't keep earlier values.
    text = {};
    if (json.is_string())
        text.Key = json.get<std::string>();
    else
        Detail::ReadDescribed(LocalizationText::Class(), &text, json, mode);
}

/// Writes a localized text always as an object, because a plain string is a literal text.
JsonTree JsonForm<LocalizationParameter>::Write(const LocalizationParameter& parameter, const JsonMode& mode) {
    if (const auto* text = std::get_if<std::shared_ptr<const LocalizationText>>(&parameter.Value))
        return Detail::WriteDescribed(LocalizationText::Class(), text->get(), mode);
    if (const auto* number = std::get_if<float>(&parameter.Value)) return Detail::WriteFloat(*number);
    if (const auto* number = std::get_if<int64_t>(&parameter.Value)) return *number;
    return std::get<std::string>(parameter.Value);
}

void JsonForm<LocalizationParameter>::Read(const JsonTree& json, LocalizationParameter& parameter,
                                           const JsonMode& mode) {
    // The argument only selects the type to read. The assignment then uses the matching
    // constructor of the parameter, which moves a localized text into shared storage.
    const auto read = [&]<class T>(T value) {
        JsonForm<T>::Read(json, value, mode);
        parameter = std::move(value);
    };
    // Integers are tested before numbers in general, because they pass both tests: 12 stays an
    // integer, while 12.5 becomes a float.
    if (json.is_object())
        read(LocalizationText());
    else if (json.is_number_integer())
        read(int64_t());
    else if (json.is_number())
        read(float());
    else
        read(std::string());
}

}  // namespace Engine
