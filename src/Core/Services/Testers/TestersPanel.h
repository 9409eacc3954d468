#pragma once

#include <string>
#include <vector>

#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Screens/Windows/WindowManager.h"
#include "Core/Services/Testers/CheatViews.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/ScrollView.h"

namespace Core {

/// All that testers can do, in one long list. In an administrator's build the tabulator key opens and closes it.
class TestersPanelModel final : public WindowModel {
    DESCRIBED(TestersPanelModel)
public:
    TestersPanelModel() : WindowModel("testers/panel") { Layer = UILayer::Overlay; }

    /// What all services offer now, in its order. Those that share a header make one page.
    std::vector<CheatList> Pages() const;

private:
    std::vector<ICheatProvider*> _providers;
};

/// Who offers a module that leads to such a panel, to be placed in a screen.
class IAdminController {
public:
    virtual ~IAdminController() = default;
    virtual std::shared_ptr<UIModuleInjection> GetInjection() const = 0;
};

class TestersPanel final : public Window<TestersPanelModel> {
    DESCRIBED(TestersPanel)
    Task<> OnInitialize() override;
    Task<> HideInitiation(CancelToken token) override;

    // ---- What lies below each other ----

    void AddPage(const CheatList& page);
    void AddItems(SceneObject& column, const CheatItems& items, float width);
    void AddButtons(SceneObject& column, std::span<const std::shared_ptr<CheatItem>> buttons, float width);
    void AddGroup(SceneObject& column, const std::shared_ptr<CheatItem::Group>& group, float width);
    void AddContainer(SceneObject& column, const std::shared_ptr<CheatItem::Container>& container, float width);
    CheatView& AddView(SceneObject& row, const std::shared_ptr<CheatItem>& item);

    void Use(CheatItem& item, const std::any& data);
    void GoTo(size_t page);
    void MarkPage(size_t page);
    void FindPage();
    void OnInfo(const CheatEvent& event) { ShowMessage(event.Info); }
    void ShowMessage(const std::string& text);
    void HideMessage() { _message->SetActive(false); }

    Link<Label> _version;
    Link<ScrollView> _names;
    Link<ScrollView> _pages;
    Link<SceneObject> _message;
    Link<Label> _messageText;
    Link<Button> _messageClose;

    struct Page {
        Link<SceneObject> header;
        Link<StateViewContainer> name;
    };
    std::vector<Page> _list;
    std::vector<CheatList> _content;  // its owners may still change it
    std::vector<Handle> _listening;
};

}  // namespace Core
