#pragma once

#include "Core/Screens/UI/IUIManager.h"
#include "Core/Texts/LocalizationModule.h"

namespace Core {

/// A short message, like "Copied", that slides in from above and disappears by itself.
class AlertModel : public UIModel {
    DESCRIBED(AlertModel)
public:
    explicit AlertModel(LocalizationText text, std::string assetKey = "interface/alert")
        : UIModel(std::move(assetKey)), Text(std::move(text)) {}
    const LocalizationText Text;
};

/// An alert above all windows and highlighted objects.
class AlertOverlayModel final : public AlertModel {
    DESCRIBED(AlertOverlayModel)
public:
    explicit AlertOverlayModel(LocalizationText text) : AlertModel(std::move(text), "interface/alert-overlay") {}
};

/// An alert in large letters, for one or two words.
class BigAlertModel final : public AlertModel {
    DESCRIBED(BigAlertModel)
public:
    explicit BigAlertModel(LocalizationText text) : AlertModel(std::move(text), "interface/alert-big") {}
};

class Alert final : public UIComponent<AlertModel> {
    DESCRIBED(Alert)
    Task<> OnInitialize() override;
    Task<> ShowCompletion(CancelToken) override;
    Task<> ShowContent(CancelToken token);

    Link<LocalizationModule> _text;
    Link<SceneObject> _content;  // the part that moves
};

/// Shows one alert at a time. A new one replaces the current one.
class AlertManager final : public Object {
    DESCRIBED(AlertManager)
public:
    Task<> ShowAlert(std::shared_ptr<AlertModel> model);  ///< completes when it begins to appear

private:
    Task<> Observe(std::shared_ptr<AlertModel> model, Link<Alert> view);
    IUIManager* _uiManager = nullptr;
    std::shared_ptr<AlertModel> _active;
};

}  // namespace Core
