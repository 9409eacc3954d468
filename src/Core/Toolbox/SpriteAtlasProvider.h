#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"
#include "Engine/Graphics/Sprite.h"

namespace Core {

/// The sprites of an atlas by name.
using SpriteAtlas = std::map<std::string, std::shared_ptr<const Sprite>>;

class IAtlasProvider {
public:
    virtual ~IAtlasProvider() = default;
    virtual std::string ID() const = 0;
    virtual bool CanProvide(std::string_view atlas) const = 0;
    virtual Task<SpriteAtlas> Provide(std::string atlas) = 0;
};

/// Provides folders of pictures as atlases: the folder "art/level" is the atlas "level".
class AtlasProvider final : public IAtlasProvider {
public:
    AtlasProvider(std::string id, std::vector<std::string> folders)
        : _id(std::move(id)), _folders(std::move(folders)) {}

    std::string ID() const override { return _id; }
    bool CanProvide(std::string_view atlas) const override { return !GetLocation(atlas).empty(); }
    Task<SpriteAtlas> Provide(std::string atlas) override;

private:
    std::string GetLocation(std::string_view atlas) const;

    std::string _id;
    std::vector<std::string> _folders;
};

/// Passes requests for an atlas to the first provider that has it. If there is none yet, the request waits until one is
/// registered.
class SpriteAtlasProvider {
public:
    Task<SpriteAtlas> Request(std::string atlas);
    void Register(std::shared_ptr<IAtlasProvider> provider);
    void Unregister(std::string_view id);  ///< all providers with this ID
    void Unregister(const IAtlasProvider& provider);

private:
    std::vector<std::shared_ptr<IAtlasProvider>> _providers;
    std::map<std::string, TaskSource<std::shared_ptr<IAtlasProvider>>> _requests;
};

}  // namespace Core
