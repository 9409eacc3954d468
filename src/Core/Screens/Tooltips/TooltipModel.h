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

/// The side of its target on which a tooltip stands. The automatic ones take the side with more room.
enum class TooltipPosition { Auto, AutoHorizontal, AutoVertical, Above, Below, Left, Right };

/// Where a tooltip stands, and for how long.
struct TooltipParameters {
    Link<SceneObject> Target;
    TooltipPosition Position = TooltipPosition::AutoVertical;
    int MaxWidth = 1200;
    int MaxHeight = 0;                    ///< 0 is no limit
    std::optional<float> Timeout = 3.0f;  ///< seconds
    bool RemoveOnWindow = true;           ///< goes when a window comes
    bool UpdatePosition = false;          ///< follows a target that moves

    /// What the target itself says, if it has a `TooltipParametersProvider`; otherwise these values.
    static TooltipParameters Of(SceneObject& target, TooltipPosition position = TooltipPosition::AutoVertical,
                                int maxWidth = 1200);
};

/// On an object that knows best how its tooltip should stand.
class TooltipParametersProvider : public Component {
    DESCRIBED(TooltipParametersProvider)
public:
    TooltipParameters Parameters() const;

private:
    Link<SceneObject> _target;  // by default this object
    TooltipPosition _position = TooltipPosition::AutoVertical;
    int _maxWidth = 1200;
    int _maxHeight = 0;
    float _timeout = 3;  // 0 is none of its own
};

/// A small bubble that points at something and explains it.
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
    std::function<void()> ClickCallback;  ///< the player taps the bubble
    std::function<void()> CloseCallback;  ///< it has gone

    // ---- What is in it, from top to bottom ----

    TooltipModel& AddContent(std::shared_ptr<UIModuleInjection> injection);
    TooltipModel& AddContentText(LocalizationText text, std::string key = Text);
    TooltipModel& AddContentTitleText(LocalizationText text) { return AddContentText(std::move(text), Title); }
    TooltipModel& AddContentPack(Packs packs, std::string key = PackList);
    const std::vector<std::shared_ptr<UIModuleInjection>>& Injections() const { return _injections; }

    /// The same kinds of content for the same target; the words and packs may differ.
    bool ContentEquals(const TooltipModel& other) const;

    // ---- The usual kinds ----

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
