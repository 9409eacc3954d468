/*
 * Builds the content of tooltips and decides whether two of them count as the same. A model starts
 * with its parameters, taken from a provider component or given by the caller, and contents are
 * then appended as shared injections. The `Create` functions run this sequence for common cases
 * and return a finished model. A content's number is its index in the list, so the order of the
 * calls matters.
 */
#include "Core/Screens/Tooltips/TooltipModel.h"

#include <fmt/format.h>

#include <algorithm>

#include "Core/Screens/Tooltips/TooltipContents.h"
#include "Engine/Scene/SceneObject.h"

namespace Core {

DESCRIBE(TooltipParametersProvider) {
    is.A<Component>();
    is.Stored<&TooltipParametersProvider::_target>("Target");
    is.Stored<&TooltipParametersProvider::_position>("Position");
    is.Stored<&TooltipParametersProvider::_maxWidth>("MaxWidth");
    is.Stored<&TooltipParametersProvider::_maxHeight>("MaxHeight");
    is.Stored<&TooltipParametersProvider::_timeout>("Timeout");
}
DESCRIBE(TooltipModel) { is.A<UIModel>(); }

TooltipParameters TooltipParametersProvider::Parameters() const {
    // Without a stored target, the tooltip points at the provider's own object. A timeout of 3 is
    // passed on as 3 seconds, while 0 or a negative value becomes null. The remaining fields keep
    // the defaults of the struct, since the provider stores nothing for them.
    return {.Target = _target ? _target : &Owner(),
            .Position = _position,
            .MaxWidth = _maxWidth,
            .MaxHeight = _maxHeight,
            .Timeout = _timeout > 0 ? std::optional(_timeout) : std::nullopt};
}

TooltipParameters TooltipParameters::Of(SceneObject& target, TooltipPosition position, int maxWidth) {
    // A provider replaces the arguments completely: with a stored `MaxWidth` of 900, a call with
    // 600 still yields 900. Its target may also be another object than the one passed in.
    if (const auto* provider = target.Get<TooltipParametersProvider>()) return provider->Parameters();
    return {.Target = &target, .Position = position, .MaxWidth = maxWidth};
}

TooltipModel& TooltipModel::AddContent(std::shared_ptr<UIModuleInjection> injection) {
    _injections.push_back(std::move(injection));
    return *this;
}

TooltipModel& TooltipModel::AddContentText(LocalizationText text, std::string key) {
    // Read before the content is appended, so it equals the new index. Texts and packs share the
    // count: a text after one pack is named "text_1".
    const int number = static_cast<int>(_injections.size());
    return AddContent(std::make_shared<TooltipContentTextInjection>(std::move(text), std::move(key),
                                                                    fmt::format("text_{}", number), number));
}

TooltipModel& TooltipModel::AddContentPack(Packs packs, std::string key) {
    const int number = static_cast<int>(_injections.size());
    return AddContent(std::make_shared<TooltipContentPackInjection>(std::move(packs), std::move(key), number));
}

bool TooltipModel::ContentEquals(const TooltipModel& other) const {
    const auto isInOther = [&](const auto& injection) {
        return std::ranges::any_of(other._injections, [&](const auto& candidate) { return *candidate == *injection; });
    };
    // Equal sizes are required because `all_of` alone would accept a model with only a title
    // against one with the same title and a text. Contents match wherever they stand in the other
    // list. Each injection is dereferenced, so none may be null.
    return Parameters.Target == other.Parameters.Target && Parameters.Position == other.Parameters.Position &&
           _injections.size() == other._injections.size() && std::ranges::all_of(_injections, isInOther);
}

std::shared_ptr<TooltipModel> TooltipModel::CreateTextTooltip(TooltipParameters parameters, LocalizationText text) {
    auto model = std::make_shared<TooltipModel>(std::move(parameters));
    model->AddContentText(std::move(text));
    return model;
}

std::shared_ptr<TooltipModel> TooltipModel::CreateCoreDescriptionTooltip(TooltipParameters parameters,
                                                                         LocalizationText title,
                                                                         LocalizationText description) {
    auto model = std::make_shared<TooltipModel>(std::move(parameters));
    // The title gets number 0 and the description number 1, although they use different templates.
    model->AddContentTitleText(std::move(title)).AddContentText(std::move(description));
    return model;
}

std::shared_ptr<TooltipModel> TooltipModel::CreatePackTooltip(TooltipParameters parameters, Packs packs) {
    auto model = std::make_shared<TooltipModel>(std::move(parameters));
    model->AddContentPack(std::move(packs));
    return model;
}

std::shared_ptr<TooltipModel> TooltipModel::CreatePackTooltip(TooltipParameters parameters, LocalizationText header,
                                                              Packs packs) {
    auto model = std::make_shared<TooltipModel>(std::move(parameters));
    model->AddContentText(std::move(header)).AddContentPack(std::move(packs));
    return model;
}

}  // namespace Core
