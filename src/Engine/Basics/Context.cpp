/*
 * Keeps services by slot and ends them in reverse order of creation. Contexts form a stack through
 * `_outer`, and ending one makes the outer one current again.
 */
#include "Engine/Basics/Context.h"

#include <stdexcept>

#include "Engine/Basics/Task.h"

namespace Engine {

Context::~Context() {
    const bool wasEnding = std::exchange(Detail::isContextEnding, true);
    while (!_order.empty()) {
        // The service is released at the end of each pass, when its slot is already empty. Its
        // destructor can still use older services, and one that it creates is handled by a later
        // pass.
        const auto service = std::move(_services[_order.back()]);
        _order.pop_back();
    }
    _current = _outer;
    Detail::isContextEnding = wasEnding;
}

Context& Context::Get() {
    if (!_current) throw std::logic_error("There is no context: main or the test must create one first");
    return *_current;
}

void Context::Put(size_t slot, std::shared_ptr<void> service) {
    if (slot >= _services.size()) _services.resize(slot + 1);
    const auto before = std::exchange(_services[slot], std::move(service));
    // A replacement keeps the place of the service before it, so no slot is listed twice.
    if (!before) _order.push_back(slot);
}

void Context::ThrowMissing() {
    throw std::logic_error("A service without a default constructor must be set in the context before it is used");
}

}  // namespace Engine
