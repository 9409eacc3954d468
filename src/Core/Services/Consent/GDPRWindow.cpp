/*
 * Connects the two buttons of the consent window: one opens the privacy policy and leaves the
 * window open, the other answers the question and closes it.
 */
#include "Core/Services/Consent/GDPRWindow.h"

namespace Core {

DESCRIBE(GDPRWindowModel) { is.A<QuestionModel<bool>>(); }
DESCRIBE(GDPRWindow) {
    is.A<Window<GDPRWindowModel>>();
    is.Injected<&GDPRWindow::_consent>(Optional);
    is.Stored<&GDPRWindow::_cook>("Cook");
    is.Stored<&GDPRWindow::_privacy>("Privacy");
    is.Stored<&GDPRWindow::_accept>("Accept");
}

Task<> GDPRWindow::OnInitialize() {
    _cook->Play("enter");
    for (const char* animation : {"talk", "idle"}) _cook->Queue(animation);
    _privacy->OnClick = [this] { ShowPrivacy(); };
    _accept->OnClick = [this] { Accept(); };
    return WindowView::OnInitialize();
}

void GDPRWindow::ShowPrivacy() {
    Log::Info("[Consent] Ingame - Show Privacy");
    if (_consent) _consent->ShowPrivacy();
}

void GDPRWindow::Accept() {
    Log::Info("[Consent] Ingame - Accept");
    // The answer comes before hiding, because a window that closes without one counts as not
    // accepted.
    Model()->Give(true);
    Hide().Forget();
}

}  // namespace Core
