/*
 * Walks down the path by comparing it with the actual member names, one level per call, so that
 * keys with dots in them are found, too.
 */
#include "Core/Basics/Json/RemoveBroken.h"

#include <fmt/format.h>

namespace Core {

bool RemoveBroken(JsonTree& json, std::string_view path) {
    if (!json.is_structured()) return false;
    auto parent = json.end();
    int index = 0;
    for (auto member = json.begin(); member != json.end(); ++member, ++index) {
        const std::string name = json.is_array() ? fmt::format("[{}]", index) : member.key();
        if (path == name) {
            json.erase(member);
            return true;
        }
        // The character after the name must end it, or "Level" would match "Levels[2]".
        if (!path.starts_with(name) || (path[name.size()] != '.' && path[name.size()] != '[')) continue;
        if (RemoveBroken(*member, path.substr(name.size() + (path[name.size()] == '.' ? 1 : 0)))) return true;
        parent = member;
    }
    if (parent == json.end()) return false;
    json.erase(parent);
    return true;
}

}  // namespace Core
