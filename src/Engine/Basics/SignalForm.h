#pragma once

#include "Engine/Basics/JsonForm.h"
#include "Engine/Basics/Signal.h"

// Events in templates. A member of type `Signal` is written as a list of the methods that it calls. Each is written as
// the path of its object and the method's name, and may have arguments: one value, or a list of them.
//
//     "Button": { "OnClick": ["#Chest/Lid.Open", { "#Hint.SetActive": false }, { "#Glow.AnimateAlpha": [0, 1, 0.3] }] }
//
// Paths work like those of all links in templates (see `Template.h`). The method belongs to the object or to one of its
// components, and is declared in the description of its class:
//
//     is.Callable<&Lid::Open>("Open");
//
// The event itself is declared like any stored member. Code can listen to it as well:
//
//     is.Stored<&Button::OnClick>("OnClick");
//
// Methods are called in the order of the list, even on inactive objects. Calls to destroyed objects are skipped.

namespace Engine {

namespace Detail {

std::function<void()> ReadCall(const JsonTree& json, const JsonMode& mode);

}  // namespace Detail

template<class... Values> struct JsonForm<Signal<Values...>> {
    static JsonTree Write(const Signal<Values...>&, const JsonMode&) {
        throw JsonException("Events can't be written to JSON");
    }
    static void Read(const JsonTree& json, Signal<Values...>& signal, const JsonMode& mode) {
        if (!json.is_array()) Detail::ThrowUnexpected("a list", json);
        for (size_t index = 0; index < json.size(); ++index) {
            try {
                signal.ListenForever([call = Detail::ReadCall(json[index], mode)](const Values&...) { call(); });
            } catch (const JsonException& error) { throw error.Within("[" + std::to_string(index) + "]"); }
        }
    }
};

}  // namespace Engine
