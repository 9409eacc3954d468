/*
 * Fills numbered placeholders in a text with strings and formatted numbers. `FormatComposite`
 * scans the text once, copies plain characters and passes the inside of each placeholder to
 * `FormatPlaceholder`, which splits it into index, width and format. Numbers with a format are
 * rounded to text first, and grouping and padding then work on that text, so both have to allow
 * for a minus sign and a decimal point.
 */
#include "Core/Texts/CompositeFormat.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "Core/Basics/TextExtensions.h"

namespace Core {

namespace {

int ReadNumber(std::string_view text, const char* what) {
    if (const auto number = ToNumber<int>(text)) return *number;
    throw std::invalid_argument(fmt::format("\"{}\" is not a valid {}", text, what));
}

/// Rounds halves away from zero, even if the binary number is only close to a half. Zero never has a minus sign.
std::string Round(double value, int decimals) {
    constexpr double MaxExact = 1e15;  // larger numbers do not fit into the 15 digits below
    const double scale = std::pow(10, decimals);
    // With two decimals, 1.005 is scaled to 100.49999999999999. Printing 15 digits turns that into
    // 100.5, which rounds to 101 and gives 1.01. Infinity and NaN fail the comparison and skip
    // this step.
    if (std::abs(value * scale) < MaxExact)
        value = std::round(std::stod(fmt::format("{:.15g}", value * scale))) / scale;
    // With two decimals, -0.001 rounds to negative zero, which equals 0 and is printed as "0.00".
    return fmt::format("{:.{}f}", value == 0 ? 0 : value, decimals);
}

/// Integers keep all their digits.
std::string Round(int64_t value, int decimals) {
    return std::to_string(value) + (decimals > 0 ? "." + std::string(static_cast<size_t>(decimals), '0') : "");
}

std::string GroupDigits(std::string number) {
    const size_t point = std::min(number.find('.'), number.size());
    const size_t firstDigit = number.starts_with('-') ? 1 : 0;
    // Works from the point to the left, so an insertion never moves the positions still to come.
    // "-1234567.5" becomes "-1234,567.5" and then "-1,234,567.5". The limit leaves out the sign,
    // so "-123" gets no comma.
    for (size_t i = point; i > firstDigit + 3; i -= 3) number.insert(i - 3, ",");
    return number;
}

std::string PadDigits(const std::string& number, size_t min) {
    const bool isNegative = number.starts_with('-');
    const std::string digits = number.substr(isNegative);
    const size_t whole = std::min(digits.find('.'), digits.size());
    // Only digits before the point count, and zeros go after the sign: "-5.2" with a minimum of 2
    // becomes "-05.2". The inner minimum keeps the unsigned subtraction from wrapping when the
    // number is already longer.
    return (isNegative ? "-" : "") + std::string(min - std::min(min, whole), '0') + digits;
}

template<class Number> std::string FormatNumber(Number value, std::string_view format) {
    // A format of only zeros and points is a pattern. "00.0" has its point at 2 and one decimal,
    // so 5.25 is rounded to "5.3" and padded to "05.3". The caller never passes an empty format,
    // which `format[0]` below relies on.
    if (format.find_first_not_of("0.") == std::string_view::npos) {
        const size_t point = std::min(format.find('.'), format.size());
        const size_t decimals = format.size() - std::min(format.size(), point + 1);
        return PadDigits(Round(value, static_cast<int>(decimals)), point);
    }
    const auto digits = [&](int defaultCount) {
        return format.size() > 1 ? ReadNumber(format.substr(1), "format") : defaultCount;
    };
    // Clearing this bit turns a lowercase ASCII letter into uppercase, so "n0" works like "N0".
    switch (format[0] & ~0x20) {
        case 'D': return PadDigits(Round(value, 0), static_cast<size_t>(digits(1)));
        case 'F': return Round(value, digits(2));
        case 'N': return GroupDigits(Round(value, digits(2)));
        // Multiplied before rounding, so the decimals apply to the percentage: 0.256 with "P0"
        // gives "26%".
        case 'P': return GroupDigits(Round(value * 100, digits(2))) + "%";
        default: throw std::invalid_argument(fmt::format("\"{}\" is not a valid format", format));
    }
}

using FormatArguments = std::vector<std::variant<std::string, int64_t, double>>;

/// Returns the text for a placeholder, which is given without its braces: "0", "1,6" or "0:P0".
std::string FormatPlaceholder(std::string_view placeholder, const FormatArguments& arguments) {
    const size_t colon = std::min(placeholder.find(':'), placeholder.size());
    // A missing separator is placed at the end of the part before it. In "1,6:N0" the comma is at
    // 1 and the colon at 3. A comma after the colon belongs to the format and sets no width.
    const size_t comma = std::min(placeholder.find(','), colon);
    const std::string_view format = placeholder.substr(std::min(colon + 1, placeholder.size()));
    // A negative index becomes a huge unsigned number and is caught by the range check below.
    const auto index = static_cast<size_t>(ReadNumber(placeholder.substr(0, comma), "placeholder index"));
    if (index >= arguments.size()) throw std::invalid_argument(fmt::format("Missing argument for {{{}}}", index));

    const std::string value = std::visit(
        [&]<class T>(const T& argument) -> std::string {
            // Strings ignore the format, but the width still applies to them.
            if constexpr (std::is_same_v<T, std::string>)
                return argument;
            else
                return format.empty() ? fmt::format("{}", argument) : FormatNumber(argument, format);
        },
        arguments[index]);
    const int width = comma < colon ? ReadNumber(placeholder.substr(comma + 1, colon - comma - 1), "width") : 0;
    // A positive width aligns to the right and a negative one to the left: 42 becomes "    42"
    // with 6 and "42    " with -6. Longer values are not cut.
    return width < 0 ? fmt::format("{:<{}}", value, -width) : fmt::format("{:>{}}", value, width);
}

}  // namespace

std::string FormatComposite(std::string_view text, const FormatArguments& arguments) {
    std::string filled;
    for (size_t i = 0; i < text.size(); ++i) {
        const char character = text[i];
        if (character != '{' && character != '}') {
            // Doubled braces are checked before placeholders, so "{{0}}" gives "{0}" and uses no
            // argument.
            filled += character;
        } else if (i + 1 < text.size() && text[i + 1] == character) {
            filled += character;
            ++i;
        } else {
            const size_t end = text.find('}', i);
            if (character == '}' || end == std::string_view::npos) throw std::invalid_argument("Unmatched brace");
            filled += FormatPlaceholder(text.substr(i + 1, end - i - 1), arguments);
            // Moves to the closing brace, which the loop's increment then steps over.
            i = end;
        }
    }
    return filled;
}

}  // namespace Core
