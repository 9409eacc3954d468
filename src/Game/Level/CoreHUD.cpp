#include "Game/Level/CoreHUD.h"

#include <fmt/format.h>

#include "Game/Level/CoreState.h"
#include "Game/Settings/SettingsWindow.h"

namespace Game {

DESCRIBE(FramePanel) {
    is.A<Component>();
    is.Injected<&FramePanel::_context>();
    is.Stored<&FramePanel::_look>("Look");
    is.Stored<&FramePanel::_caption>("Caption");
    is.On<&FramePanel::OnBoardCompleted>(BoardEvent::BOARD_COMPLETED);
}
DESCRIBE(CoreHUD) {
    is.A<Core::HUD>();
    is.Injected<&CoreHUD::_context, &CoreHUD::_boards, &CoreHUD::_windows>();
    is.Injected<&CoreHUD::_bankManager>(Optional);
    is.Stored<&CoreHUD::_framePanels>("FramePanels");
    is.Stored<&CoreHUD::_settings>("Settings");
    is.Stored<&CoreHUD::_bank>("Bank");
}

void FramePanel::Refresh(int currentBoard) {
    const LevelConfig& level = _context->Level();
    const int board = std::clamp(currentBoard, 1, static_cast<int>(level.Boards.size()));
    _look->SetState(fmt::format("{}_{}", level.Type == LevelType::Hard ? "hard" : "normal", board));
    _caption->UpdateParameters({level.Index});
}

void FramePanel::OnBoardCompleted(const BoardEvent& event) {
    if (event.Success) Refresh(event.BoardIndex + 2);
}

/// Connects the settings button first, so that the player can leave the level even if the rest fails. The bank does not
/// open once a board is decided, since the next window would open at the same time.
Task<> CoreHUD::ShowInitiation() {
    co_await HUD::ShowInitiation();
    _settings->OnClick = [this] { _windows->Show(std::make_shared<SettingsWindowModel>(false)); };
    _bank->OnClick = [this] {
        if (_boards->CurrentBoard().IsActive()) _bankManager->Show("hud").Forget();
    };
    _bank->Owner().Get<Button>()->IsInteractable = _bankManager != nullptr;
    for (size_t i = 0; i < _framePanels.size(); ++i) {
        const bool isUsed = i + 1 == _context->Level().Boards.size();
        _framePanels[i]->Owner().SetActive(isUsed);
        if (isUsed) _framePanels[i]->Refresh(1);
    }
}

/// Waits a moment, so that the player sees the HUD before the level begins.
Task<> CoreHUD::ShowCompletion() {
    co_await HUD::ShowCompletion();
    co_await Delay(0.1);
}

}  // namespace Game
