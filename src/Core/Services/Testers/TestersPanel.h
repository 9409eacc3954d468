#pragma once

#include <string>
#include <vector>

#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Services/Testers/CheatViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/ScrollView.h"

namespace Core {

/// The testers' panel, with the pages of all features in one list. In admin builds, the tab key opens and closes it.
class TestersPanelModel final : public WindowModel {
    DESCRIBED(TestersPanelModel)
public:
    TestersPanelModel() : WindowModel("testers/panel") { Layer = UILayer::Overlay; }

    /// Returns the current pages of all services, in the order of `CheatList`. Pages with the same header are merged.
    std::vector<CheatList> Pages() const;

private:
    std::vector<ICheatProvider*> _providers;
};

/// Provides a UI module that opens such a panel and can be placed in a screen.
class IAdminController {
public:
    virtual ~IAdminController() = default;
    virtual std::shared_ptr<UIModuleInjection> GetInjection() const = 0;
};

class TestersPanel final : public Window<TestersPanelModel> {
    DESCRIBED(TestersPanel)
    Task<> OnInitialize() override;
    Task<> HideInitiation(CancelToken token) override;

    // ---- Building the list ----

    void AddPage(const CheatList& page);
    void AddItems(SceneObject& column, const CheatItems& items, float width);
    void AddButtons(SceneObject& column, std::span<const std::shared_ptr<CheatItem>> buttons, float width);
    void AddGroup(SceneObject& column, const std::shared_ptr<CheatItem::Group>& group, float width);
    void AddContainer(SceneObject& column, const std::shared_ptr<CheatItem::Container>& container, float width);
    CheatView& AddView(SceneObject& row, const std::shared_ptr<CheatItem>& item);

    void Use(CheatItem& item, const std::any& data);
    void GoTo(size_t page);
    void MarkPage(size_t page);
    void MarkVisiblePage();
    void OnInfo(const CheatEvent& event) { ShowMessage(event.Info); }
    void ShowMessage(const std::string& text);
    void HideMessage() { _message->SetActive(false); }

    Link<Label> _version;
    Link<ScrollView> _names;
    Link<ScrollView> _pages;
    Link<SceneObject> _message;
    Link<Label> _messageText;
    Link<Button> _messageClose;

    struct PageView {
        Link<SceneObject> Header;       // in the list of pages
        Link<StateViewContainer> Name;  // in the list of names
    };
    std::vector<PageView> _pageViews;
    std::vector<CheatList> _content;  // kept alive, since services may still change it
    std::vector<Handle> _listening;
};

}  // namespace Core
