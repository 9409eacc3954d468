#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Services/Consent/Consent.h"
#include "Engine/Motion/Character.h"

namespace Core {

/// Asks for the player's consent. The answer is true, or false if something else closes the window.
class GDPRWindowModel final : public QuestionModel<bool> {
    DESCRIBED(GDPRWindowModel)
public:
    GDPRWindowModel() : QuestionModel("interface/consent", false) {}
};

/// A window that the player can only close by accepting.
class GDPRWindow final : public Window<GDPRWindowModel> {
    DESCRIBED(GDPRWindow)
    Task<> OnInitialize() override;
    void ShowPrivacy();
    void Accept();

    Link<Character> _cook;
    Link<ClickHandler> _privacy;
    Link<ClickHandler> _accept;
    IConsentManager* _consent = nullptr;
};

}  // namespace Core
