/*
 * Passes the state of a container to the state views that belong to it. `SetState` stores the name
 * and then invalidates the views; a view created later fetches the stored name itself in
 * `OnCreated`. Ownership follows `Container()`, so nested containers stay independent.
 */
#include "Core/Widgets/StateViews/StateViewContainer.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <ranges>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Basics/Random/Random.h"
#include "Core/Widgets/StateViews/StateView.h"

namespace Core {

DESCRIBE(StateView) { is.A<Component>(); }
DESCRIBE(StateViewContainer) {
    is.A<Component>();
    is.Stored<&StateViewContainer::_states>("States");
    is.Stored<&StateViewContainer::_state>("State");
    is.Stored<&StateViewContainer::_randomize>("Randomize");
}

void StateViewContainer::SetState(std::string state) {
    _state = std::move(state);
    std::vector<Link<StateView>> views;
    for (StateView* view : Owner().GetAllInChildren<StateView>(IncludeInactive)) {
        // Views beneath a nested container are found as well, but follow that one.
        if (view->Container() == this) views.emplace_back(view);
    }
    for (const auto& view : views) {  // an activated view may set another state, or destroy others
        // Reads `_state` anew for each view: if a view sets another state, the remaining ones get
        // that state too.
        if (view) view->Invalidate(_state);
    }
}

void StateViewContainer::OnEnabled() {
    if (_randomize) SetState(Random(_states));
}

void SetState(std::span<const Link<StateViewContainer>> containers, const std::string& state) {
    for (const auto& container : containers) {
        if (container) container->SetState(state);
    }
}

void StateView::OnCreated() {
    if (const StateViewContainer* container = Container()) Invalidate(container->State());
}

void StateView::CheckState(const std::string& state) const {
    const StateViewContainer* container = Container();
    const std::vector<std::string> states = container ? container->States() : std::vector<std::string>();
    // Without a container or a list of states, there is nothing to compare with.
    if (states.empty() || Contains(states, state)) return;
    Log::Error("There is no state \"{}\" among {}. Path '{}.{}'", state, fmt::join(states, ", "), Owner().Path(),
               ClassName());
}

std::vector<std::string> SplitStates(std::string_view names) {
    std::vector<std::string> states;
    // The separator includes the space: "open, done" gives two names, "open,done" only one.
    for (const auto part : std::views::split(names, std::string_view(", ")))
        states.emplace_back(part.begin(), part.end());
    return states;
}

}  // namespace Core
