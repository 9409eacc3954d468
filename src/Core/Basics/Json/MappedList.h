#pragma once

#include "Core/Core.h"

namespace Core {

/// For `Stored`: a dictionary that is written as a plain list of its values, because each value returns its own key by
/// `Key()`. If a key occurs twice, the first entry is kept and an error is logged, so that one mistake does not make
/// the whole file unreadable.
///
///     OrderedDictionary<std::string, std::shared_ptr<RechargeableRecord>> _rechargeables;
///     is.Stored<&RechargeableProfile::_rechargeables, MappedList>("Rechargeables");
struct MappedList {
    template<class Dictionary> static JsonTree Write(const Dictionary& dictionary, const JsonMode& mode) {
        JsonTree json = JsonTree::array();
        for (const auto& [key, value] : dictionary) {
            json.push_back(JsonForm<std::decay_t<decltype(value)>>::Write(value, mode));
        }
        return json;
    }
    template<class Dictionary> static void Read(const JsonTree& json, Dictionary& dictionary, const JsonMode& mode) {
        using Value = std::decay_t<decltype(dictionary.begin()->second)>;
        if (!json.is_array()) Engine::Detail::ThrowUnexpected("a list", json);
        dictionary.Clear();
        for (size_t index = 0; index < json.size(); ++index) {
            if (json[index].is_null()) continue;
            Value value{};
            Engine::Detail::ReadElement(value, json[index], mode, index);
            const std::string key = value->Key();
            if (!dictionary.Contains(key))
                dictionary.Add(key, std::move(value));
            else
                Log::Error("[Json] Duplicate entry \"{}\" in a list; the first one is used", key);
        }
    }
};

}  // namespace Core
