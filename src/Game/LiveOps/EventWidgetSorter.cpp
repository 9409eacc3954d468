#include <algorithm>

#include "Core/Screens/UIModules/UIModuleInjector.h"
#include "Game/Game.h"

namespace Game {

/// Keeps the widgets of events in the order that the template lists, whichever event starts first.
class EventWidgetSorter final : public Component, public IModuleSorter {
    DESCRIBED(EventWidgetSorter)
    bool IsBefore(const ModuleView& one, const ModuleView& other) const override { return Rank(one) < Rank(other); }
    std::ptrdiff_t Rank(const ModuleView& module) const {
        return std::ranges::find(_widgets, std::string(module.ClassName())) - _widgets.begin();
    }
    std::vector<std::string> _widgets;  // names of their classes
};
DESCRIBE(EventWidgetSorter) {
    is.A<Component>();
    is.A<IModuleSorter>();
    is.Stored<&EventWidgetSorter::_widgets>("Widgets");
}

}  // namespace Game
