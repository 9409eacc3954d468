#pragma once

#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/Windows/Window.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Text/Label.h"
#include "Game/Lives/LivesManager.h"
#include "Game/Shop/IBankManager.h"

namespace Game {

enum class RefillLivesAnswer { OpenBank, BoughtLives, WatchAds, Exit };

/// Shows the lives, and sells those that are missing.
class RefillLivesWindowModel final : public QuestionModel<RefillLivesAnswer> {
    DESCRIBED(RefillLivesWindowModel)
public:
    RefillLivesWindowModel(std::string source, bool showWatchAds)
        : QuestionModel("game/windows/lives", RefillLivesAnswer::Exit),
          Source(std::move(source)),
          ShowWatchAds(showWatchAds) {}
    const std::string Source;  ///< why it was opened
    const bool ShowWatchAds;
};

class RefillLivesWindow final : public Window<RefillLivesWindowModel> {
    DESCRIBED(RefillLivesWindow)
public:
    void OnUpdate() override;

private:
    Task<> OnInitialize() override;
    const char* State() const;
    void Answer(RefillLivesAnswer answer);

    Link<StateViewContainer> _state;
    std::vector<Link<StateViewContainer>> _hearts;
    Link<Label> _price;
    Link<Label> _nextLife;
    Link<Label> _unlimited;
    Link<ClickHandler> _refill;
    Link<ClickHandler> _watch;
    LivesManager* _lives = nullptr;
    IBankManager* _bank = nullptr;
};

}  // namespace Game
