/*
 * Gives a player a nickname and an avatar, and checks and reports later changes. On the signal
 * that the profile has loaded, PlayerProfileInitializer fills the empty fields of the record, with
 * a name from NicknameGenerator and a picture from AvatarsProvider. Validate filters single
 * characters as they are typed, while IsBadName judges a whole text.
 */
#include "Game/PlayerProfile/PlayerProfile.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <ranges>

#include "Core/Basics/Hash.h"
#include "Core/Basics/Random/Random.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Engine/Basics/Strings.h"

namespace Game {

DESCRIBE(PlayerProfileRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&PlayerProfileRecord::_nickname>("Nickname");
    is.Stored<&PlayerProfileRecord::_avatar>("Avatar");
}
DESCRIBE(AvatarsProvider) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/avatars"});
    is.Stored<&AvatarsProvider::_avatars>("Avatars");
}
DESCRIBE(NicknameGenerator) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/nicknames"});
    is.Stored<&NicknameGenerator::_names>("Names");
}
DESCRIBE(NicknameValidator) {
    is.A<DataAsset>();
    is.Marked(SettingsAsset{"settings/nickname-rules"});
    is.Stored<&NicknameValidator::_charactersLimit>("CharactersLimit");
    is.Stored<&NicknameValidator::_badNames>("BadNames");
}
DESCRIBE(PlayerProfileTracker) {
    is.Marked(Service{});
    is.Injected<&PlayerProfileTracker::_zuv>();
}
DESCRIBE(PlayerProfileInitializer) {
    is.Marked(Service{});
    is.Injected<&PlayerProfileInitializer::_profile, &PlayerProfileInitializer::_names,
                &PlayerProfileInitializer::_avatars>();
    is.On<&PlayerProfileInitializer::Initialize>(ProfileEventSignal::LOADED);
}

// ---- Nicknames -----------------------------------------------------------------------------------------------------

std::string NicknameGenerator::GenerateName(const std::string& userId) const {
    constexpr size_t Digits = 6;
    const std::u32string name = ToCharacters(Random(_names) + Hash::Compute(userId).substr(0, Digits));
    // Cuts characters, not bytes, so that no UTF-8 sequence is split. With 6 digits, a word of up
    // to 9 characters fits into 15; one of 11 keeps only 4 digits.
    return ToUtf8(name.substr(0, MaxCharacters));
}

void NicknameValidator::Validate(std::u32string& text, size_t& position, char32_t added) const {
    const uint32_t kind = U_GET_GC_MASK(static_cast<UChar32>(added));
    const bool isAllowed = added == '/' || (kind & (U_GC_L_MASK | U_GC_N_MASK)) != 0;
    // Letters beyond 0xFFFF are refused too, such as rare Chinese characters, and so are combining
    // marks, which are neither letters nor digits.
    if (!isAllowed || added > 0xFFFF) return;
    text.insert(position++, 1, added);
    // In a full text, a character typed in the middle stays and the last one drops out.
    text.resize(std::min(text.size(), static_cast<size_t>(_charactersLimit)));
}

bool NicknameValidator::IsBadName(const std::string& text) const {
    if (!_badNames) return false;
    const auto isWithin = [&](auto line) {
        std::string word(line.begin(), line.end());
        // In a list with CR LF line ends, the CR left by the split would keep words from matching.
        if (word.ends_with('\r')) word.pop_back();
        // An empty line must not count: every text contains the empty string, so every name would
        // be refused.
        return !word.empty() && text.find(word) != std::string::npos;
    };
    return std::ranges::any_of(_badNames->text | std::views::split('\n'), isWithin);
}

// ---- Avatars -------------------------------------------------------------------------------------------------------

AvatarsProvider::Picture AvatarsProvider::Get(const std::string& guid) const {
    const auto found = std::ranges::find(_avatars, guid, &Picture::Guid);
    return found != _avatars.end() ? *found : Picture();
}

std::string AvatarsProvider::GetRandomAvatarGuid(const std::string& except) const {
    std::vector<Picture> others = _avatars;
    std::erase_if(others, [&](const Picture& avatar) { return avatar.Guid() == except; });
    // If `except` is the only avatar, it is returned after all.
    return Random(others.empty() ? _avatars : others).Guid();
}

// ---- The profile of the player -------------------------------------------------------------------------------------

void PlayerProfileInitializer::Initialize() {
    auto& record = _profile->Get<PlayerProfileRecord>();
    // Each field is filled only if empty, so the profile window can call this again without
    // changing a choice.
    if (record.Nickname().empty()) record.SetNickname(_names->GenerateName(_profile->UserID()));
    if (record.Avatar().empty()) record.SetAvatar(_avatars->GetRandomAvatarGuid());
}

void PlayerProfileTracker::TrackOpen(const std::string& source) const {
    _zuv->LogEvent("profile_show", {{"source", source}});
}

void PlayerProfileTracker::TrackChange(JsonTree name, JsonTree avatar) const {
    // The field that did not change comes in as nullptr, so the event has both keys either way.
    _zuv->LogEvent("profile_update", {{"name", std::move(name)}, {"avatar", std::move(avatar)}});
}

}  // namespace Game
