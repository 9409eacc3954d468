#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/AssetReference.h"
#include "Core/Basics/ZUV.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Engine/Assets/TextAsset.h"
#include "Engine/Graphics/Sprite.h"
#include "Game/Game.h"

namespace Game {

/// The nickname and avatar under which others see the player.
class PlayerProfileRecord final : public ProfileRecord {
    DESCRIBED(PlayerProfileRecord)
public:
    const std::string& Nickname() const { return _nickname; }
    void SetNickname(std::string name) { Set(_nickname, std::move(name)); }
    const std::string& Avatar() const { return _avatar; }  ///< the GUID of its picture
    void SetAvatar(std::string guid) { Set(_avatar, std::move(guid)); }

private:
    std::string _nickname;
    std::string _avatar;
};

class PlayerProfileEvent {
public:
    static constexpr std::string_view AVATAR_CHANGED = "PlayerProfileEvent.AVATAR_CHANGED";
    static constexpr std::string_view NICKNAME_CHANGED = "PlayerProfileEvent.NICKNAME_CHANGED";
};

/// All avatars, from "settings/avatars". They are also used for other players.
class AvatarsProvider final : public DataAsset {
    DESCRIBED(AvatarsProvider)
public:
    using Picture = AssetReference<Sprite>;
    const std::vector<Picture>& Avatars() const { return _avatars; }
    Picture Get(const std::string& guid) const;  ///< null if there is no such avatar
    std::string GetRandomAvatarGuid(const std::string& except = {}) const;

private:
    std::vector<Picture> _avatars;
};

/// Generates nicknames, from "settings/nicknames".
class NicknameGenerator final : public DataAsset {
    DESCRIBED(NicknameGenerator)
public:
    static constexpr size_t MaxCharacters = 15;

    /// Returns a random word with six hexadecimal digits that depend on the user ID, as in "Saffron4f09ac".
    std::string GenerateName(const std::string& userId) const;

private:
    std::vector<std::string> _names;
};

/// The rules for nicknames, from "settings/nickname-rules".
class NicknameValidator final : public DataAsset {
    DESCRIBED(NicknameValidator)
public:
    /// The validator of the text field. Accepts letters and digits of all scripts, and "/". If the text gets too long,
    /// its end is cut off.
    void Validate(std::u32string& text, size_t& position, char32_t added) const;

    /// Whether the text contains a bad word. Upper and lower case must match.
    bool IsBadName(const std::string& text) const;

private:
    int _charactersLimit = 15;
    std::shared_ptr<const TextAsset> _badNames;  // one word per line
};

class PlayerProfileTracker final : public Object {
    DESCRIBED(PlayerProfileTracker)
public:
    void TrackOpen(const std::string& source) const;
    void TrackNickname(const std::string& name) const { TrackChange(name, nullptr); }
    void TrackAvatar(const std::string& avatar) const { TrackChange(nullptr, avatar); }

private:
    void TrackChange(JsonTree name, JsonTree avatar) const;
    ZUV* _zuv = nullptr;
};

/// Gives players a nickname and an avatar if they have none.
class PlayerProfileInitializer final : public Object {
    DESCRIBED(PlayerProfileInitializer)
public:
    void Initialize();

private:
    ProfileManager* _profile = nullptr;
    NicknameGenerator* _names = nullptr;
    AvatarsProvider* _avatars = nullptr;
};

}  // namespace Game
