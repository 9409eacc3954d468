/*
 * Finds the sprites of an atlas by its name. A request goes to the first registered provider that
 * has the atlas, or waits in `_requests` until `Register` brings one. `AtlasProvider` is the
 * provider that loads the pictures from folders.
 */
#include "Core/Toolbox/SpriteAtlasProvider.h"

#include <algorithm>

#include "Engine/Assets/Assets.h"

namespace Core {

std::string AtlasProvider::GetLocation(std::string_view atlas) const {
    // The slash makes the whole last part of the path count: "level" finds "art/level" but not
    // "art/toplevel".
    const std::string ending = "/" + std::string(atlas);
    const auto found =
        std::ranges::find_if(_folders, [&](const std::string& folder) { return folder.ends_with(ending); });
    return found == _folders.end() ? "" : *found;
}

Task<SpriteAtlas> AtlasProvider::Provide(std::string atlas) {
    SpriteAtlas sprites;
    const std::string folder = GetLocation(atlas) + "/";
    for (const Assets::Entry* entry : Current<Assets>().Under(folder)) {
        if (entry->file.extension() != ".png") continue;
        // The name is the rest of the address, including subfolders: "art/level/a/b" becomes
        // "a/b".
        sprites[entry->address.substr(folder.size())] = Current<Assets>().Load<const Sprite>(entry->address);
    }
    co_return sprites;
}

Task<SpriteAtlas> SpriteAtlasProvider::Request(std::string atlas) {
    Log::Info("[Sprite Atlas Provider] Atlas requested: {}", atlas);
    const auto canProvide = [&](const auto& provider) { return provider->CanProvide(atlas); };
    const auto found = std::ranges::find_if(_providers, canProvide);
    // Waiting requests for the same atlas share one source. The local pointer keeps the provider
    // alive until the atlas is there, even if it is unregistered meanwhile.
    const auto provider = found != _providers.end() ? *found : co_await _requests[atlas].GetTask();
    co_return co_await provider->Provide(atlas);
}

void SpriteAtlasProvider::Register(std::shared_ptr<IAtlasProvider> provider) {
    Log::Info("[Sprite Atlas Provider] Provider registered: {}", provider->ID());
    _providers.push_back(provider);
    // The sources are completed only after the loop over the map, so that a request which resumes
    // can't disturb it.
    std::vector<TaskSource<std::shared_ptr<IAtlasProvider>>> served;
    std::erase_if(_requests, [&](const auto& request) {
        if (!provider->CanProvide(request.first)) return false;
        served.push_back(request.second);
        return true;
    });
    for (const auto& request : served) request.TrySet(provider);
}

void SpriteAtlasProvider::Unregister(std::string_view id) {
    // Goes through a copy, because the call erases from `_providers`.
    for (const auto& provider : std::vector(_providers)) {
        if (provider->ID() == id) Unregister(*provider);
    }
}

void SpriteAtlasProvider::Unregister(const IAtlasProvider& provider) {
    Log::Info("[Sprite Atlas Provider] Provider unregistered: {}", provider.ID());
    const auto found =
        std::ranges::find(_providers, &provider, [](const auto& registered) { return registered.get(); });
    if (found != _providers.end()) _providers.erase(found);
}

}  // namespace Core
