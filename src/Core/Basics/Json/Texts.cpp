/*
 * Converts vectors and durations to single texts and back. Reading cuts off one part after another
 * with `Take` and checks each. A bad part throws `std::invalid_argument`, which `ReadText` in the
 * header turns into a `JsonException`.
 */
#include "Core/Basics/Json/Texts.h"

#include <fmt/format.h>

#include <cmath>

#include "Core/Basics/TextExtensions.h"

namespace Core {

namespace {

/// Removes the text up to and including the separator, and returns it without the separator.
std::string_view Take(std::string_view& text, char separator) {
    // Without a separator the whole rest is taken, and the next part will be empty.
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

template<class Number> Number ReadNumber(std::string_view text) {
    if (const auto number = ToNumber<Number>(TrimBlanks(text))) return *number;
    throw std::invalid_argument("Not a number");
}

int64_t ReadPart(std::string_view text, int64_t limit) {
    const auto part = ReadNumber<int64_t>(text);
    if (part < 0 || part >= limit) throw std::invalid_argument("Out of range");
    return part;
}

}  // namespace

std::string VectorText::Join(std::span<const float> numbers) {
    std::string text;
    for (const float number : numbers) {
        // Rounded as a double, because 1.235 as a float would appear as 1.23500001430511 with 15
        // digits.
        const double rounded = std::nearbyint(static_cast<double>(number) * 1000) / 1000 + 0.0;  // never -0
        text += fmt::format("{}{:.15G}", text.empty() ? "" : ";", rounded);
    }
    return text;
}

void VectorText::Split(std::string_view text, std::span<float> numbers) {
    for (float& number : numbers) number = ReadNumber<float>(Take(text, ';'));
}

std::string TimeSpanToText(TimeSpan value) {
    const auto ticks = static_cast<uint64_t>(value.count() < 0 ? -value.count() : value.count());
    constexpr auto Second = static_cast<uint64_t>(TimeSpan::period::den);
    const uint64_t seconds = ticks / Second;
    std::string text = value.count() < 0 ? "-" : "";
    if (seconds >= 86400) text += fmt::format("{}.", seconds / 86400);
    text += fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    if (ticks % Second != 0) text += fmt::format(".{:07}", ticks % Second);
    return text;
}

TimeSpan TimeSpanFromText(std::string_view text) {
    const bool isNegative = text.starts_with('-');
    if (isNegative) text.remove_prefix(1);
    // Keeps the sum within 64 bits: 10'000'000 days are 8.64e18 ticks, and the limit is about
    // 9.22e18.
    constexpr int64_t MaxDays = 10'000'000;
    TimeSpan value{};
    if (text.find(':') == std::string_view::npos) {
        value = std::chrono::days(ReadPart(text, MaxDays));
    } else {
        // "1.02:03:04.5" becomes hours "1.02", minutes "03" and seconds "04", and "5" stays in
        // `text`. The days are split off the hours afterwards.
        std::string_view hours = Take(text, ':'), minutes = Take(text, ':'), seconds = Take(text, '.');
        if (hours.find('.') != std::string_view::npos) value += std::chrono::days(ReadPart(Take(hours, '.'), MaxDays));
        value += std::chrono::hours(ReadPart(hours, 24)) + std::chrono::minutes(ReadPart(minutes, 60));
        if (!seconds.empty()) value += std::chrono::seconds(ReadPart(seconds, 60));
        // Padded on the right, as these are decimals: "5" means 5000000 ticks, half a second.
        if (!text.empty()) value += TimeSpan(ReadPart(fmt::format("{:0<7}", text), TimeSpan::period::den));
    }
    return isNegative ? -value : value;
}

}  // namespace Core
