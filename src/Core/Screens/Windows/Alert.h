#pragma once

#include "Core/Screens/UI/IUIManager.h"
#include "Core/Texts/LocalizationModule.h"

namespace Core {

/// A few words that rise, stay for a moment, and fall: "Copied".
class AlertModel : public UIModel {
    DESCRIBED(AlertModel)
public:
    explicit AlertModel(LocalizationText text, std::string assetKey = "interface/alert")
        : UIModel(std::move(assetKey)), Text(std::move(text)) {}
    const LocalizationText Text;
};

/// Above all windows and everything that is lifted.
class AlertOverlayModel final : public AlertModel {
    DESCRIBED(AlertOverlayModel)
public:
    explicit AlertOverlayModel(LocalizationText text) : AlertModel(std::move(text), "interface/alert-overlay") {}
};

/// In large letters, for a word or two.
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
    Link<SceneObject> _content;  // moves
};

/// Shows one alert at a time; a new one takes the place of the old.
class AlertManager final : public Object {
    DESCRIBED(AlertManager)
public:
    Task<> ShowAlert(std::shared_ptr<AlertModel> model);  ///< ends when it begins to show

private:
    Task<> Observe(std::shared_ptr<AlertModel> model, Link<Alert> view);
    IUIManager* _uiManager = nullptr;
    std::shared_ptr<AlertModel> _active;
};

}  // namespace Core
