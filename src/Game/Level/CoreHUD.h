#pragma once

#include "Core/Screens/HUD/HUD.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Game/Bank/IBankManager.h"
#include "Game/Play/BoardsManager.h"

namespace Game {

class CoreStateContext;

/// Shows the number of the level and which of its boards is active.
class FramePanel final : public Component {
    DESCRIBED(FramePanel)
public:
    void Refresh(int currentBoard);  ///< counts from 1

private:
    void OnBoardCompleted(const BoardEvent& event);
    Link<StateViewContainer> _look;  // "normal_2", "hard_1"
    Link<LocalizationModule> _caption;
    CoreStateContext* _context = nullptr;
};

/// The HUD of a level.
class CoreHUD final : public Core::HUD {
    DESCRIBED(CoreHUD)
    Task<> ShowInitiation() override;
    Task<> ShowCompletion() override;

    std::vector<Link<FramePanel>> _framePanels;  // for levels of one board, of two, of three
    Link<ClickHandler> _settings;
    Link<ClickHandler> _bank;
    CoreStateContext* _context = nullptr;
    BoardsManager* _boards = nullptr;
    WindowManager* _windows = nullptr;
    IBankManager* _bankManager = nullptr;
};

}  // namespace Game
