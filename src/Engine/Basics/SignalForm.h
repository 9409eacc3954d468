#pragma once

#include "Engine/Basics/JsonForm.h"
#include "Engine/Basics/Signal.h"

// A template says what an event does: its signal is a list of methods to call, each with the path to its object.
//
//     "Button": { "OnClick": ["#Chest/Lid.Open", { "#Hint.SetActive": false }, { "#Glow.AnimateAlpha": [0, 1, 0.3] }] }
//
// Paths are those of all links in templates (see `Template.h`). The method belongs to the object or to one of its
// components, whose description makes it known:
//
//     is.Callable<&Lid::Open>("Open");
//
// And this makes a member an event that templates may fill. Code can listen to it as well.
//
//     is.Stored<&Button::OnClick>("OnClick");
//
// Calls are made in the order of the list, also to what is not active; one to what is destroyed does nothing.

namespace Engine {

namespace Detail {

std::function<void()> ReadCall(const JsonTree& json, const JsonMode& mode);

}  // namespace Detail

template<class... Values> struct JsonForm<Signal<Values...>> {
    static JsonTree Write(const Signal<Values...>&, const JsonMode&) { throw JsonException("Events are not written"); }
    static void Read(const JsonTree& json, Signal<Values...>& signal, const JsonMode& mode) {
        if (!json.is_array()) Detail::ThrowUnexpected("a list", json);
        for (size_t index = 0; index < json.size(); ++index) {
            try {
                signal.Keep([call = Detail::ReadCall(json[index], mode)](const Values&...) { call(); });
            } catch (const JsonException& error) { throw error.Within("[" + std::to_string(index) + "]"); }
        }
    }
};

}  // namespace Engine
