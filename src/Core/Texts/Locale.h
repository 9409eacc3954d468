#pragma once

#include "Core/Core.h"

namespace Core {

/// The languages into which the game can be translated. Files contain these names, so they must never change.
enum class Locale { RU, EN, DE, ES, FR, PT, JA, KO, ZH, IT, AR };

/// The player's language: the one chosen in the game, or else that of the device.
class Language {
public:
    static Locale Get();
    static void Set(Locale locale);
    static void Unset();
    static Locale GetSystemLanguage();

private:
    static constexpr const char* KEY = "System.Language.Default";
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::Locale> = Engine::Names<Core::Locale>({{Core::Locale::RU, "RU"},
                                                                                   {Core::Locale::EN, "EN"},
                                                                                   {Core::Locale::DE, "DE"},
                                                                                   {Core::Locale::ES, "ES"},
                                                                                   {Core::Locale::FR, "FR"},
                                                                                   {Core::Locale::PT, "PT"},
                                                                                   {Core::Locale::JA, "JA"},
                                                                                   {Core::Locale::KO, "KO"},
                                                                                   {Core::Locale::ZH, "ZH"},
                                                                                   {Core::Locale::IT, "IT"},
                                                                                   {Core::Locale::AR, "AR"}});
