/*
 * Offers one button for each configured language and one that returns to the device's language. A
 * press starts a task without waiting for it; the row's title is renewed once the manager has
 * dealt with the request.
 */
#include "Core/Basics/CheatList.h"
#include "Core/Texts/LocalizationManager.h"

namespace Core {

class LocalizationCheats final : public Object, public ICheatProvider {
    DESCRIBED(LocalizationCheats)
    std::vector<CheatList> Cheats() override;
    Task<> Apply(Locale locale);
    Task<> FollowDevice();
    std::string Title() const { return "!" + EnumToText(_manager->Locale()); }

    LocalizationManager* _manager = nullptr;
    LocalizationConfig* _config = nullptr;
    std::weak_ptr<CheatItem> _shown;  // the buttons on the page that was opened last
};
DESCRIBE(LocalizationCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
    is.Injected<&LocalizationCheats::_manager>();
    is.Injected<&LocalizationCheats::_config>(Optional);
}

std::vector<CheatList> LocalizationCheats::Cheats() {
    if (!_config) return {{"GNRL", {}}};
    CheatItems buttons;
    for (const LocalizationData& language : _config->Localizations) {
        // The language is copied, because the button outlives this loop.
        const auto apply = [this, locale = language.Locale] { Apply(locale).Forget(); };
        buttons.push_back(CheatButton(EnumToText(language.Locale), apply));
    }
    buttons.push_back(CheatButton("X", [this] { FollowDevice().Forget(); }));
    const auto row = CheatRow(Title(), std::move(buttons));
    _shown = row;
    return {{"GNRL", {row}}};
}

Task<> LocalizationCheats::Apply(Locale locale) {
    co_await _manager->Apply(locale);
    // The row may be gone by the time the texts are loaded, as the weak pointer doesn't keep it
    // alive.
    if (const auto row = _shown.lock()) row->Title = Title();
}

/// Uses the device's language again, even if that changes later.
Task<> LocalizationCheats::FollowDevice() {
    // The stored choice is removed last, because applying a language may store it.
    co_await Apply(Language::GetSystemLanguage());
    Language::Unset();
}

}  // namespace Core
