#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Widgets/Components/Timer.h"
#include "Game/BattlePass/BattlePassModel.h"
#include "Game/Home/WidgetFace.h"

namespace Game {

class BattlePassWidgetModel final : public UIModuleInjection {
    DESCRIBED(BattlePassWidgetModel)
public:
    explicit BattlePassWidgetModel(std::shared_ptr<BattlePassModel> pass)
        : UIModuleInjection(pass->Config().Widget, pass->Config().RootID, pass->ID(), std::numeric_limits<int>::min()),
          Pass(std::move(pass)) {}
    const std::shared_ptr<BattlePassModel> Pass;
};

/// The widget at home. It shows the progress towards the next level, and how many treats can be collected.
class BattlePassWidget final : public UIModule<BattlePassWidgetModel> {
    DESCRIBED(BattlePassWidget)
    Task<> OnInitialize(CancelToken token) override;
    void OnUpdate() override;

    Link<WidgetFace> _face;
    Link<Timer> _timer;
    Link<Label> _count;
    Link<ClickHandler> _button;
};

}  // namespace Game
