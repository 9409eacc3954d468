#include "Core/Texts/SystemMessages.h"

#include "Core/Texts/LocalizationManager.h"
#include "Engine/Native/Native.h"

namespace Core {

namespace {

/// Returns a text in the player's language, or else in the first one. Arabic is not used, because the system's window
/// cannot show its letters.
std::string FindText(std::string_view key) {
    LocalizationManager::Dictionary texts;
    for (const bool isOwn : {true, false}) {
        if (isOwn && Language::Get() == Locale::AR) continue;
        try {
            const auto config = Current<Assets>().Load<LocalizationConfig>("settings/localization");
            const LocalizationData& language = isOwn ? config->Get(Language::Get()) : config->Localizations.at(0);
            LocalizationManager::Parse(language.Asset.Load()->text, texts);
        } catch (const std::exception& error) { Log::Error("{}", error.what()); }
    }
    const auto found = texts.find(key);
    return found == texts.end() ? std::string(key) : found->second;
}

}  // namespace

Task<> ShowErrorMessage(std::string key) {
    co_await Current<Native>().Ask(FindText("failure.title"), FindText(key), {FindText("common.understood")});
}

Task<bool> AskToTryAgain() {
    const std::vector<std::string> answers{FindText("common.try-again"), FindText("failure.leave")};
    co_return co_await Current<Native>().Ask(FindText("failure.title"), FindText("failure.text"), answers) == 0;
}

}  // namespace Core
