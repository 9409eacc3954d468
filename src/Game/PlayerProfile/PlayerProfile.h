#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Core/Basics/Analytics/ZUV.h"
#include "Core/Basics/Assets/AssetReference.h"
#include "Core/Player/Profile/ProfileManager.h"
#include "Engine/Assets/TextAsset.h"
#include "Engine/Graphics/Sprite.h"
#include "Game/Game.h"

namespace Game {

/// How the player appears to others: a name and a face.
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

/// The faces that there are, "settings/avatars". Other players wear them too.
class AvatarsProvider final : public DataAsset {
    DESCRIBED(AvatarsProvider)
public:
    using Picture = AssetReference<Sprite>;
    const std::vector<Picture>& Avatars() const { return _avatars; }
    Picture Get(const std::string& guid) const;  ///< null when there is no such face
    std::string GetRandomAvatarGuid(const std::string& butNot = {}) const;

private:
    std::vector<Picture> _avatars;
};

/// Makes up names, "settings/nicknames".
class NicknameGenerator final : public DataAsset {
    DESCRIBED(NicknameGenerator)
public:
    static constexpr size_t MostCharacters = 15;

    /// One of its words and six digits that belong to the user: "Saffron4f09ac".
    std::string GenerateName(const std::string& userId) const;

private:
    std::vector<std::string> _names;
};

/// What players may call themselves, "settings/nickname-rules".
class NicknameValidator final : public DataAsset {
    DESCRIBED(NicknameValidator)
public:
    /// For a field: takes letters and digits of all scripts, and "/". What no longer fits falls off at the end.
    void Validate(std::u32string& text, size_t& position, char32_t added) const;

    /// Whether one of the bad words is in it, in the same capitals.
    bool IsBadName(const std::string& text) const;

private:
    int _charactersLimit = 15;
    std::shared_ptr<const TextAsset> _badNames;  // a word on each line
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

/// Gives every player the name and the face that he lacks.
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
