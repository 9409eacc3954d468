#include "Core/Texts/Locale.h"

#include "Engine/Device/Device.h"

namespace Core {

Locale Language::Get() {
    return EnumFromText<Locale>(Current<Preferences>().GetText(KEY)).value_or(GetSystemLanguage());
}

void Language::Set(Locale locale) { Current<Preferences>().Set(KEY, EnumToText(locale)); }

void Language::Unset() { Current<Preferences>().Remove(KEY); }

/// The names are those of the devices, in capitals. Russian is only spoken to those who choose it.
Locale Language::GetSystemLanguage() {
    const auto locale = EnumFromText<Locale>(Current<DeviceFacts>().language, true);
    return locale && locale != Locale::RU ? *locale : Locale::EN;
}

}  // namespace Core
