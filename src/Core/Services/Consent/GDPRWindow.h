#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Services/Consent/Consent.h"
#include "Engine/Motion/Character.h"

namespace Core {

/// Asks for the player's consent. The answer is true, unless something else takes the window away.
class GDPRWindowModel final : public QuestionModel<bool> {
    DESCRIBED(GDPRWindowModel)
public:
    GDPRWindowModel() : QuestionModel("interface/consent", false) {}
};

/// Its one way out is to accept.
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
