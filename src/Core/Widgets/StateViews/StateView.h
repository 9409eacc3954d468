#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <string>

#include "Core/Widgets/StateViews/StateViewContainer.h"

namespace Core {

/// Changes one thing with the state of the nearest container around it.
class StateView : public Component {
    DESCRIBED(StateView)
public:
    StateViewContainer* Container() const { return Owner().GetInParents<StateViewContainer>(); }
    virtual void Invalidate(const std::string& state) = 0;
    void OnCreated() override;

protected:
    /// A look for a state that its container doesn't list would never be seen: it is mistyped.
    template<class T> void CheckStates(const std::map<std::string, T>& looks) const {
        for (const auto& [state, look] : looks) CheckState(state);
    }

private:
    void CheckState(const std::string& state) const;
};

/// Values by state. One name may list several states, "open, done", and of two values for one state the first counts.
template<class T> struct ByState;

/// A state view that gives a TObject one TData. Each kind says how:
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
        if (_target) _own = Read(*_target);
        CheckStates(_data);
        StateView::OnCreated();
    }

    void Invalidate(const std::string& state) override {
        if (!_target || !_own) return;  // not created yet, which will show the state as well
        const auto found = _data.find(state);
        Apply(*_target, found != _data.end() ? found->second : _default ? *_default : *_own);
    }

protected:
    /// What it has in all other states, unless the template says it: as a rule, what it has already.
    virtual TData Read(TObject& target) = 0;
    virtual void Apply(TObject& target, const TData& data) = 0;

    TObject* Target() const { return _target.Get(); }
    const TData& Own() const { return *_own; }  ///< as the template has it
    bool IsSaid(auto&& in) const {              ///< in any state
        return (_default && in(*_default)) ||
               std::ranges::any_of(_data, in, &std::pair<const std::string, TData>::second);
    }

private:
    TObject* FindTarget() const {
        if constexpr (std::is_same_v<TObject, SceneObject>)
            return &Owner();
        else
            return Owner().template Get<TObject>();
    }

    Link<TObject> _target;  // by default what is on its own object
    std::map<std::string, TData> _data;
    std::optional<TData> _default;
    std::optional<TData> _own;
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
