/*
 * Turns a loaded figure, whose parts, tracks and skins refer to each other by name, into index
 * lists for playback. OnLoaded resolves the parts first, then their drawing order, the animations
 * and the skins, and throws a JsonException for names that don't fit. AddressOf later combines a
 * picture name with a skin to get a path.
 */
#include "Engine/Motion/Rig.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <numeric>

#include "Engine/Basics/GeometryForms.h"

namespace Engine {

DESCRIBE(RigPart) {
    is.Stored<&RigPart::name>("name");
    is.Stored<&RigPart::parent>("parent");
    is.Stored<&RigPart::at>("at");
    is.Stored<&RigPart::pivot>("pivot");
    is.Stored<&RigPart::order>("order");
    is.Stored<&RigPart::shown>("shown");
}

DESCRIBE(Rig) {
    is.A<DataAsset>();
    is.Stored<&Rig::size>("size");
    is.Stored<&Rig::_hasCounter>("counter");
    is.Stored<&Rig::parts>("parts");
    is.Stored<&Rig::animations>("animations");
    // Kept as raw JSON because a skin is either a string or an object. OnLoaded fills the public
    // skins from it.
    is.Stored<&Rig::_skins>("skins");
}

size_t Rig::FindPart(const std::string& name) const {
    const auto part = std::ranges::find(parts, name, &RigPart::name);
    if (part == parts.end()) throw JsonException(fmt::format("There is no part \"{}\"", name));
    return static_cast<size_t>(part - parts.begin());
}

/// Returns the index of a picture. Adds the name if it is new.
int Rig::AddPicture(const std::string& name) {
    if (name.empty()) return -1;
    const auto found = std::ranges::find(pictures, name);
    // Computed before push_back, which can invalidate the iterator. For a new name this is the old
    // size, and so the index that the name is about to get.
    const auto index = static_cast<int>(found - pictures.begin());
    if (found == pictures.end()) pictures.push_back(name);
    return index;
}

// Appends to the prepared lists, so they must be empty when it is called.
void Rig::OnLoaded() {
    for (const RigPart& part : parts) {
        parents.push_back(part.parent.empty() ? -1 : static_cast<int>(FindPart(part.parent)));
        // For the third part parents.size() is 3, so its parent must have index 0 or 1. This also
        // rejects a part that is its own parent, and makes cycles impossible.
        const bool isBeforeParent = parents.back() >= static_cast<int>(parents.size()) - 1;
        if (isBeforeParent) throw JsonException(fmt::format("\"{}\" must be listed after its parent", part.name));
        defaultPictures.push_back(AddPicture(part.shown));
    }
    drawingOrder.resize(parts.size());
    std::iota(drawingOrder.begin(), drawingOrder.end(), 0);
    // Stable, so parts of equal order stay as listed: orders 0, -1, 0 give 1, 0, 2.
    std::ranges::stable_sort(drawingOrder, {}, [&](size_t part) { return parts[part].order; });

    for (auto& [name, clip] : animations) {
        Animation& animation = preparedAnimations[name];
        // Points into the animations map, which keeps its entries in place. An entry must not be
        // removed while its prepared animation is in use.
        animation.clip = &clip;
        // The tracks are moved out, so the clip has none afterwards; their values live on in the
        // channels.
        for (Track& track : std::exchange(clip.tracks, {})) {
            const size_t part = FindPart(track.part);
            const auto property = std::ranges::find(Properties, track.property);
            auto* values = std::get_if<Curve>(&track.values);
            const auto* names = std::get_if<Keyframes<std::string>>(&track.values);
            if (values && property != Properties.end()) {
                animation.channels.push_back(
                    {part, static_cast<size_t>(property - Properties.begin()), std::move(*values)});
            } else if (names && track.property == "shown") {
                // Picture names become indices here, and an empty name becomes -1, which shows
                // nothing.
                std::vector<CurveKey<int>> keys;
                for (const auto& key : names->Keys())
                    keys.push_back({.time = key.time, .value = AddPicture(key.value)});
                animation.pictureChannels.push_back({part, Keyframes(std::move(keys))});
            } else {
                throw JsonException(fmt::format("The animation \"{2}\" can't change \"{0}\" of \"{1}\"", track.property,
                                                track.part, name));
            }
        }
    }

    for (const auto& [name, look] : _skins.items()) {
        Skin& skin = skins.emplace_back(Skin{name, {}, {}});
        if (look.is_string())
            skin.folder = look;
        else
            JsonForm<std::map<std::string, std::string>>::Read(look, skin.pictures, {});
    }
    _skins = {};
}

std::string Rig::AddressOf(const std::string& picture, const Skin* skin) const {
    std::filesystem::path folder = std::filesystem::path(DataAsset::Address()).parent_path();
    std::string name = picture;
    if (skin) {
        folder /= skin->folder;
        if (const auto found = skin->pictures.find(picture); found != skin->pictures.end()) name = found->second;
    }
    // Normalizing resolves steps like "..": a rig in "figures/max" with the skin folder "../otis"
    // gets "figures/otis" and the picture's name.
    return (folder / name).lexically_normal().string();
}

}  // namespace Engine
