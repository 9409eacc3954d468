/*
 * Defines the contents of tooltips in pairs: an injection carries the data, and a `UIModule`
 * displays it. `Tooltip` passes the model's injections to its injector, and the modules read them
 * through `Injection()`. `ITooltipContent` is separate from this: the tooltip looks for it among
 * the injected contents and awaits its animations.
 */
#pragma once

#include <functional>

#include "Core/Player/Items/Pack.h"
#include "Core/Screens/Tooltips/TooltipModel.h"
#include "Core/Screens/UI/ClickHandler.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Texts/LocalizationModule.h"
#include "Core/Widgets/Lists/ListView.h"

namespace Core {

/// Content with its own animations: it appears after the bubble and disappears before it.
class ITooltipContent {
public:
    virtual ~ITooltipContent() = default;
    // Called once the bubble has grown. The contents start together, and showing completes with
    // the slowest.
    virtual Task<> Show() = 0;
    // Awaited before the bubble shrinks, so a slow task delays the closing.
    virtual Task<> Hide() = 0;
};

// ---- Text ----------------------------------------------------------------------------------------------------------

struct TooltipContentTextInjection final : UIModuleInjection {
    // The caller chooses the instance ID, so several texts in one tooltip can have different ones.
    // Button and pack have a fixed ID.
    TooltipContentTextInjection(LocalizationText text, std::string key, std::string instanceID, int order)
        : UIModuleInjection(std::move(key), "root", std::move(instanceID), order), Text(std::move(text)) {}
    const LocalizationText Text;
};

class TooltipContentText final : public UIModule<TooltipContentTextInjection> {
    DESCRIBED(TooltipContentText)
    Task<> OnInitialize(CancelToken) override;
    Link<LocalizationModule> _text;
};

// ---- A button ------------------------------------------------------------------------------------------------------

struct TooltipContentButtonInjection final : UIModuleInjection {
    // The key comes last so that it can be left out for the usual button.
    TooltipContentButtonInjection(LocalizationText text, std::function<void()> callback, int order,
                                  std::string key = TooltipModel::Button)
        : UIModuleInjection(std::move(key), "root", "button", order),
          Text(std::move(text)),
          Callback(std::move(callback)) {}
    const LocalizationText Text;
    const std::function<void()> Callback;
};

class TooltipContentButton final : public UIModule<TooltipContentButtonInjection> {
    DESCRIBED(TooltipContentButton)
    Task<> OnInitialize(CancelToken) override;
    Link<LocalizationModule> _label;
    Link<ClickHandler> _clickHandler;
};

// ---- Packs ---------------------------------------------------------------------------------------------------------

struct TooltipContentPackInjection final : UIModuleInjection {
    TooltipContentPackInjection(Core::Packs packs, std::string key, int order)
        : UIModuleInjection(std::move(key), "root", "pack", order), Packs(std::move(packs)) {}
    // Qualified, since the member has the same name as its type and hides it inside the struct.
    const Core::Packs Packs;
};

class TooltipContentPack final : public UIModule<TooltipContentPackInjection> {
    DESCRIBED(TooltipContentPack)
    Task<> OnInitialize(CancelToken token) override;
    Link<ListView> _packs;
};

}  // namespace Core
