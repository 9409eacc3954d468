#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Assets.h"
#include "Engine/Motion/Clip.h"

namespace Engine {

/// One part of a figure, as the kits describe it: y runs down, and angles are clockwise.
struct RigPart {
    DESCRIBED_STRUCT(RigPart)
    std::string name;
    std::string parent;
    Vector2 at;         ///< its pivot, from the parent's pivot or the field's top left corner
    Vector2 pivot;      ///< the same point in its picture, from the top left
    int order = 0;      ///< sorts the whole figure from back to front
    std::string shown;  ///< its picture; none for one that only carries others
};

/// A jointed figure and what it can do: a "rig.json" beside its pictures. A character plays it.
///
/// "skins" are other looks: `{ "gold": { "key": "key-gold" }, "otis": "../otis" }`. One is a set of pictures that take
/// the places of others, or a folder that has all of them, and with a "rig.json" in it also other parts and animations.
/// All of them are looked for from the rig's own folder.
class Rig final : public DataAsset {
    DESCRIBED(Rig)
public:
    struct Skin {
        std::string name;
        std::string folder;
        std::map<std::string, std::string> pictures;
    };

    Vector2 size;                ///< of the field in which it stands, in pixels
    std::vector<RigPart> parts;  ///< parents before children
    std::map<std::string, Clip> animations;
    std::vector<Skin> skins;

    /// The address of a picture in the look of a skin; null for the rig's own.
    std::string AddressOf(const std::string& picture, const Skin* skin) const;

    void OnLoaded() override;

    // ---- Prepared for playing ----

    /// What moves of a part, in the order of `Rest`.
    static constexpr std::array<std::string_view, 6> Properties = {"x", "y", "angle", "scaleX", "scaleY", "alpha"};
    using Values = std::array<float, Properties.size()>;
    static constexpr Values Rest = {0, 0, 0, 1, 1, 1};

    struct Animation {
        struct Move {
            size_t part;
            size_t property;
            Curve values;
        };
        struct Change {
            size_t part;
            Keyframes<int> pictures;
        };
        const Clip* clip = nullptr;
        std::vector<Move> moves;
        std::vector<Change> changes;
    };

    std::map<std::string, Animation, std::less<>> moving;
    std::vector<std::string> pictures;  // all that any part can show; -1 stands for none
    std::vector<int> parents;           // of the parts, or -1
    std::vector<int> shown;             // by the parts at rest
    std::vector<size_t> drawn;          // the parts from back to front

private:
    size_t FindPart(const std::string& name) const;
    int PictureNumber(const std::string& name);

    bool _hasCounter = true;  // only the kit's own pictures draw it
    JsonTree _skins;
};

}  // namespace Engine
