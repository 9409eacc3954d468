/*
 * Names a sprite by its atlas and its own name, and converts this pair to and from one text.
 * `Load` joins the two with a slash, JSON with a colon.
 */
#pragma once

#include <memory>
#include <string>

#include "Core/Core.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Graphics/Sprite.h"

namespace Core {

/// A reference to a sprite of an atlas. In JSON it is a text like "art/level:block-0".
struct AtlasedSpriteReference {
    std::string Guid;
    std::string SubObjectName;

    std::shared_ptr<const Sprite> Load() const {
        return Current<Assets>().Load<const Sprite>(Guid + "/" + SubObjectName);
    }
    bool operator==(const AtlasedSpriteReference&) const = default;
};

}  // namespace Core

template<> struct Engine::JsonForm<Core::AtlasedSpriteReference> {
    static JsonTree Write(const Core::AtlasedSpriteReference& reference, const JsonMode&) {
        return reference.Guid + ":" + reference.SubObjectName;
    }
    static void Read(const JsonTree& json, Core::AtlasedSpriteReference& reference, const JsonMode& mode) {
        std::string text;
        JsonForm<std::string>::Read(json, text, mode);
        const size_t colon = text.find(':');
        reference = {};
        // There must be exactly one colon: "art/level:block-0" gives "art/level" and "block-0",
        // but "a:b:c" is refused, as its colons are at 1 and 3. A refused text is logged and
        // leaves the reference empty.
        if (colon != std::string::npos && colon == text.rfind(':')) {
            reference = {text.substr(0, colon), text.substr(colon + 1)};
        } else {
            Log::Error("[Assets] \"{}\" is not a sprite reference like \"atlas:sprite\"", text);
        }
    }
};
