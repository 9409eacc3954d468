#include "Core/Texts/Locale.h"

#include "Engine/Device/Device.h"

namespace Core {

Locale Language::Get() {
    return EnumFromText<Locale>(Current<Preferences>().GetText(KEY)).value_or(GetSystemLanguage());
}

void Language::Set(Locale locale) { Current<Preferences>().Set(KEY, EnumToText(locale)); }

void Language::Unset() { Current<Preferences>().Remove(KEY); }

/// Returns the device's language, or English if `Locale` lacks it. The names of `Locale` are the device's language
/// codes, in capitals. Russian is never selected automatically.
Locale Language::GetSystemLanguage() {
    const auto locale = EnumFromText<Locale>(Current<DeviceFacts>().language, true);
    return locale && locale != Locale::RU ? *locale : Locale::EN;
}

}  // namespace Core
