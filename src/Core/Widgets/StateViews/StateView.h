#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <string>

#include "Core/Widgets/StateViews/StateViewContainer.h"

namespace Core {

/// Base of components that apply the state of the nearest `StateViewContainer`, on the same object or above it.
class StateView : public Component {
    DESCRIBED(StateView)
public:
    StateViewContainer* Container() const { return Owner().GetInParents<StateViewContainer>(); }
    virtual void Invalidate(const std::string& state) = 0;
    void OnCreated() override;

protected:
    /// Logs an error for each state that the container does not list, since it is probably misspelt.
    template<class T> void CheckStates(const std::map<std::string, T>& values) const {
        for (const auto& [state, value] : values) CheckState(state);
    }

private:
    void CheckState(const std::string& state) const;
};

/// The JSON form of values by state. A name may list several states, like "open, done". If a state has two values, the
/// first one counts.
template<class T> struct ByState;

/// A state view that sets one `TData` of a `TObject`. Derived classes define how:
///
///     class StateViewVolume final : public StateViewOf<Speaker, float> {
///         DESCRIBED(StateViewVolume)
///         float Read(Speaker& target) override { return target.Volume; }
///         void Apply(Speaker& target, const float& volume) override { target.Volume = volume; }
///     };
template<class TObject, class TData> class StateViewOf : public StateView {
    DESCRIBED_HERE(StateViewOf) {
        is.template A<StateView>();
        is.template Stored<&StateViewOf::_target>("Target");
        is.template Stored<&StateViewOf::_data, ByState<TData>>("Data");
        is.template Stored<&StateViewOf::_default>("Default");
    }

public:
    void OnCreated() override {
        if (!_target) _target = FindTarget();
        if (_target) _initial = Read(*_target);
        CheckStates(_data);
        StateView::OnCreated();
    }

    void Invalidate(const std::string& state) override {
        if (!_target || !_initial) return;  // before `OnCreated`, which applies the state itself
        const auto found = _data.find(state);
        Apply(*_target, found != _data.end() ? found->second : _default ? *_default : *_initial);
    }

protected:
    /// Returns the value for states that have none in the template, unless it defines a "Default". Usually, this is the
    /// current value of the target.
    virtual TData Read(TObject& target) = 0;
    virtual void Apply(TObject& target, const TData& data) = 0;

    TObject* Target() const { return _target.Get(); }
    const TData& Initial() const { return *_initial; }  ///< the result of `Read`

    /// Whether any value in the template meets the condition.
    bool HasAnyValue(auto&& condition) const {
        return (_default && condition(*_default)) ||
               std::ranges::any_of(_data, condition, &std::pair<const std::string, TData>::second);
    }

private:
    TObject* FindTarget() const {
        if constexpr (std::is_same_v<TObject, SceneObject>)
            return &Owner();
        else
            return Owner().template Get<TObject>();
    }

    Link<TObject> _target;  // by default, the `TObject` on the same object
    std::map<std::string, TData> _data;
    std::optional<TData> _default;
    std::optional<TData> _initial;
};

std::vector<std::string> SplitStates(std::string_view names);

template<class T> struct ByState {
    static JsonTree Write(const std::map<std::string, T>& values, const JsonMode& mode) {
        return JsonForm<std::map<std::string, T>>::Write(values, mode);
    }
    static void Read(const JsonTree& json, std::map<std::string, T>& values, const JsonMode& mode) {
        if (!json.is_object()) Detail::ThrowUnexpected("an object", json);
        for (const auto& [names, member] : json.items()) {
            std::map<std::string, T> entry;
            JsonForm<std::map<std::string, T>>::Read({{names, member}}, entry, mode);
            for (std::string& state : SplitStates(names)) values.try_emplace(std::move(state), entry[names]);
        }
    }
};

}  // namespace Core
