#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Core/Player/Items/Pack.h"
#include "Core/Screens/UI/UIModel.h"
#include "Core/Screens/UIModules/UIModule.h"
#include "Core/Texts/LocalizationText.h"
#include "Engine/Basics/Names.h"

namespace Core {

/// The side of the target on which a tooltip appears. The automatic values choose the side with more space.
enum class TooltipPosition { Auto, AutoHorizontal, AutoVertical, Above, Below, Left, Right };

/// The position and duration of a tooltip.
struct TooltipParameters {
    Link<SceneObject> Target;
    TooltipPosition Position = TooltipPosition::AutoVertical;
    int MaxWidth = 1200;
    int MaxHeight = 0;                    ///< 0 for no limit
    std::optional<float> Timeout = 3.0f;  ///< in seconds; null for the default
    bool RemoveOnWindow = true;           ///< closes when a window opens
    bool UpdatePosition = false;          ///< follows a moving target

    /// Returns the parameters of the target's `TooltipParametersProvider`, or the given ones if it has none.
    static TooltipParameters Of(SceneObject& target, TooltipPosition position = TooltipPosition::AutoVertical,
                                int maxWidth = 1200);
};

/// Defines the parameters of an object's tooltip in its template.
class TooltipParametersProvider : public Component {
    DESCRIBED(TooltipParametersProvider)
public:
    TooltipParameters Parameters() const;

private:
    Link<SceneObject> _target;  // by default, this object
    TooltipPosition _position = TooltipPosition::AutoVertical;
    int _maxWidth = 1200;
    int _maxHeight = 0;
    float _timeout = 3;  // in seconds; 0 for the default
};

/// A small bubble that points at an object and explains it.
///
///     _tooltips->Show(TooltipModel::CreatePackTooltip({.Target = _gift, .Position = TooltipPosition::Above}, packs));
class TooltipModel final : public UIModel {
    DESCRIBED(TooltipModel)
public:
    static constexpr auto Bubble = "interface/tooltip", Title = "interface/tooltip-title",
                          Text = "interface/tooltip-text", PackList = "interface/tooltip-packs",
                          Button = "interface/tooltip-button";

    explicit TooltipModel(TooltipParameters parameters, std::string assetKey = Bubble)
        : UIModel(std::move(assetKey)), Parameters(std::move(parameters)) {}

    const TooltipParameters Parameters;
    std::function<void()> ClickCallback;  ///< called when the player taps the bubble
    std::function<void()> CloseCallback;  ///< called when the tooltip has closed

    // ---- Contents, from top to bottom ----

    TooltipModel& AddContent(std::shared_ptr<UIModuleInjection> injection);
    TooltipModel& AddContentText(LocalizationText text, std::string key = Text);
    TooltipModel& AddContentTitleText(LocalizationText text) { return AddContentText(std::move(text), Title); }
    TooltipModel& AddContentPack(Packs packs, std::string key = PackList);
    const std::vector<std::shared_ptr<UIModuleInjection>>& Injections() const { return _injections; }

    /// Whether both have the same kinds of content at the same side of the same target. Texts and packs may differ.
    bool ContentEquals(const TooltipModel& other) const;

    // ---- Common tooltips ----

    static std::shared_ptr<TooltipModel> CreateTextTooltip(TooltipParameters parameters, LocalizationText text);
    static std::shared_ptr<TooltipModel> CreateCoreDescriptionTooltip(TooltipParameters parameters,
                                                                      LocalizationText title,
                                                                      LocalizationText description);
    static std::shared_ptr<TooltipModel> CreatePackTooltip(TooltipParameters parameters, Packs packs);
    static std::shared_ptr<TooltipModel> CreatePackTooltip(TooltipParameters parameters, LocalizationText header,
                                                           Packs packs);

private:
    std::vector<std::shared_ptr<UIModuleInjection>> _injections;
};

}  // namespace Core

template<>
inline constexpr auto Engine::NamesOf<Core::TooltipPosition> = Engine::Names<Core::TooltipPosition>({
    {Core::TooltipPosition::Auto, "Auto"},
    {Core::TooltipPosition::AutoHorizontal, "AutoHorizontal"},
    {Core::TooltipPosition::AutoVertical, "AutoVertical"},
    {Core::TooltipPosition::Above, "Above"},
    {Core::TooltipPosition::Below, "Below"},
    {Core::TooltipPosition::Left, "Left"},
    {Core::TooltipPosition::Right, "Right"},
});
