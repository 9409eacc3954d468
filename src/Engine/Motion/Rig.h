#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Motion/Clip.h"

namespace Engine {

/// A part of a figure, as the artwork describes it: y points down, and angles are clockwise.
struct RigPart {
    DESCRIBED_STRUCT(RigPart)
    std::string name;
    std::string parent;
    Vector2 at;         ///< position of its pivot, from the parent's pivot or the top left of the figure's area
    Vector2 pivot;      ///< the same point in its picture, from the top left
    int order = 0;      ///< drawing order within the figure, from back to front
    std::string shown;  ///< name of its picture; empty if it only carries other parts
};

/// A jointed figure and its animations, defined in a "rig.json" beside its pictures. A `Character` plays them.
///
/// "skins" are other looks: `{ "gold": { "key": "key-gold" }, "otis": "../otis" }`. A skin either replaces some
/// pictures by others, or names a folder with all pictures. A "rig.json" in that folder also replaces the parts and
/// animations. All paths are relative to the rig's own folder.
class Rig final : public DataAsset {
    DESCRIBED(Rig)
public:
    struct Skin {
        std::string name;
        std::string folder;
        std::map<std::string, std::string> pictures;
    };

    Vector2 size;                ///< size of the area in which the figure stands, in pixels
    std::vector<RigPart> parts;  ///< parents before children
    std::map<std::string, Clip> animations;
    std::vector<Skin> skins;

    /// Returns the address of a picture in a skin, or in the rig's own look if the skin is null.
    std::string AddressOf(const std::string& picture, const Skin* skin) const;

    void OnLoaded() override;

    // ---- Prepared for playback ----

    /// The properties of a part that can be animated, in the order of `DefaultValues`.
    static constexpr std::array<std::string_view, 6> Properties = {"x", "y", "angle", "scaleX", "scaleY", "alpha"};
    using Values = std::array<float, Properties.size()>;
    static constexpr Values DefaultValues = {0, 0, 0, 1, 1, 1};

    struct Animation {
        struct Channel {
            size_t part;
            size_t property;
            Curve values;
        };
        struct PictureChannel {
            size_t part;
            Keyframes<int> pictures;
        };
        const Clip* clip = nullptr;
        std::vector<Channel> channels;
        std::vector<PictureChannel> pictureChannels;
    };

    std::map<std::string, Animation, std::less<>> preparedAnimations;
    std::vector<std::string> pictures;  // names of all pictures; referred to by index, with -1 for none
    std::vector<int> parents;           // index of each part's parent, or -1
    std::vector<int> defaultPictures;   // index of each part's picture when nothing is animated
    std::vector<size_t> drawingOrder;   // indices of the parts from back to front

private:
    size_t FindPart(const std::string& name) const;
    int AddPicture(const std::string& name);

    bool _hasCounter = true;  // not used by the game, only by the scripts that draw the artwork
    JsonTree _skins;
};

}  // namespace Engine
