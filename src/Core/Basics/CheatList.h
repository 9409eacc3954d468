#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Core/Basics/Collections/Collections.h"
#include "Core/Core.h"
#include "Engine/Basics/Event.h"
#include "Engine/Basics/Signal.h"

// The pages of the testers' panel. When the panel opens, it calls `Cheats` on all services that implement
// `ICheatProvider`, and combines pages of the same name. The service of a feature is in a file of its own, whose name
// ends with `Cheats.cpp`. Builds for players leave out these files.
//
//     DESCRIBE(LivesCheats) {
//         is.A<ICheatProvider>();
//         is.Marked(Service{});
//         is.Injected<&LivesCheats::_lives>();
//     }
//     std::vector<CheatList> LivesCheats::Cheats() {
//         return {{"Lives", {CheatRow("Unlimited", {CheatButton("+1m", ...), CheatButton("-1m", ...)}),
//                            CheatButton("Add", [this] { _lives->AddLives(1, "Cheat"); }, CheatAction::Hide)}}};
//     }

namespace Core {

/// What the panel does after a control has been used.
enum class CheatAction { None, Hide, Quit };

/// A value that a control shows. `OnChange` is raised when it changes, so that the panel can update the control.
template<class T> class CheatValue {
public:
    CheatValue(T value = {}) : _value(std::move(value)) {}
    CheatValue& operator=(T value) {
        if (value == _value) return *this;
        _value = std::move(value);
        OnChange();
        return *this;
    }
    const T& Get() const { return _value; }
    operator const T&() const { return _value; }
    bool operator==(const auto& other) const { return _value == other; }

    Signal<> OnChange;

private:
    T _value;
};

/// A control on the testers' panel. `Template` selects how the panel shows it. `Execute` receives the tester's input: a
/// `bool` for a checkbox, an `int` index for a dropdown, or the new number or text.
class CheatItem {
public:
    class Text;
    class Button;
    class Checkbox;
    class Dropdown;
    class Input;
    class Container;
    class Group;
    class GroupH;
    class GroupV;
    template<class T> class Increment;
    class IncrementInt;
    class IncrementFloat;

    explicit CheatItem(std::string_view kind) : Template(kind) {}
    virtual ~CheatItem() = default;
    virtual CheatAction Execute(const std::any&) { return CheatAction::None; }

    const std::string_view Template;
    CheatValue<std::string> Title;
};
using CheatItems = std::vector<std::shared_ptr<CheatItem>>;

/// A text that cannot be changed.
class CheatItem::Text final : public CheatItem {
public:
    explicit Text(std::string value) : CheatItem("Text"), Value(std::move(value)) {}
    CheatValue<std::string> Value;
};

class CheatItem::Button final : public CheatItem {
public:
    Button(std::string label, std::function<CheatAction()> executor)
        : CheatItem("Button"), Label(std::move(label)), _executor(std::move(executor)) {}
    CheatAction Execute(const std::any&) override { return _executor(); }
    CheatValue<std::string> Label;

private:
    std::function<CheatAction()> _executor;
};

/// A checkbox. The handler returns the resulting state.
class CheatItem::Checkbox final : public CheatItem {
public:
    Checkbox(std::string label, bool value, std::function<bool(bool)> handler)
        : CheatItem("Checkbox"), Label(std::move(label)), Value(value), _handler(std::move(handler)) {}
    CheatAction Execute(const std::any& data) override {
        Value = _handler(std::any_cast<bool>(data));
        return CheatAction::None;
    }
    const std::string Label;
    bool Value;

private:
    std::function<bool(bool)> _handler;
};

/// A list of options. The handler returns the value to show.
class CheatItem::Dropdown final : public CheatItem {
public:
    using Function = std::function<std::string(const std::string&)>;
    Dropdown(std::string value, std::vector<std::string> options, Function handler, bool closeOnExecute)
        : CheatItem("Dropdown"),
          Value(std::move(value)),
          Options(std::move(options)),
          Handler(std::move(handler)),
          CloseOnExecute(closeOnExecute) {}
    CheatAction Execute(const std::any& data) override {
        Value = Handler(Options.at(static_cast<size_t>(std::any_cast<int>(data))));
        return CloseOnExecute ? CheatAction::Hide : CheatAction::None;
    }

    /// Replaces the options. If the current value is not among them, selects the first one.
    void UpdateOptions(std::vector<std::string> options) {
        Options = std::move(options);
        if (!Contains(Options, Value)) Value = Options.empty() ? "" : Options.front();
        Updated();
    }
    void ForceUpdate() { Updated(); }

    std::string Value;
    std::vector<std::string> Options;
    Function Handler;
    bool CloseOnExecute;
    Signal<> Updated;
};

/// A field for a number. The handler returns the number that was stored.
template<class T> class CheatItem::Increment : public CheatItem {
public:
    Increment(std::string_view kind, T value, std::function<T(T)> handler, std::vector<T> steps)
        : CheatItem(kind), Value(value), Handler(std::move(handler)), Steps(std::move(steps)) {}
    CheatAction Execute(const std::any& data) override {
        Value = Handler(std::any_cast<T>(data));
        return Action;
    }
    /// Reads the value again if it can also change elsewhere. The panel calls this in every frame.
    void Refresh() {
        if (Read) Value = Read();
    }
    CheatValue<T> Value;
    std::function<T(T)> Handler;
    std::function<T()> Read;     ///< returns the current value; may be empty
    const std::vector<T> Steps;  ///< differences that the panel offers as buttons, in both directions
    CheatAction Action = CheatAction::None;
    bool IsAutoApply = false;  ///< applies every number during typing, not only the final one
};
class CheatItem::IncrementInt final : public Increment<int> {
public:
    IncrementInt(int value, std::function<int(int)> handler, std::vector<int> steps)
        : Increment("IncrementInt", value, std::move(handler), std::move(steps)) {}
};
class CheatItem::IncrementFloat final : public Increment<float> {
public:
    IncrementFloat(float value, std::function<float(float)> handler, std::vector<float> steps)
        : Increment("IncrementFloat", value, std::move(handler), std::move(steps)) {}
};

/// A text field. The handler returns what the panel does next, and the text to show.
class CheatItem::Input final : public CheatItem {
public:
    using Function = std::function<std::pair<CheatAction, std::string>(const std::string&)>;
    Input(std::string value, Function handler)
        : CheatItem("Input"), Value(std::move(value)), _handler(std::move(handler)) {}
    CheatAction Execute(const std::any& data) override {
        auto [action, value] = _handler(std::any_cast<std::string>(data));
        Value = std::move(value);
        return action;
    }
    std::string Value;

private:
    Function _handler;
};

/// Controls that are shown together.
class CheatItem::Group : public CheatItem {
public:
    Group(std::string_view kind, CheatItems cheats) : CheatItem(kind), Cheats(std::move(cheats)) {}
    const CheatItems Cheats;
};
class CheatItem::GroupH final : public Group {  ///< in a row
public:
    explicit GroupH(CheatItems cheats) : Group("GroupH", std::move(cheats)) {}
};
class CheatItem::GroupV final : public Group {  ///< in a column
public:
    explicit GroupV(CheatItems cheats) : Group("GroupV", std::move(cheats)) {}
};

/// Controls that can be replaced while the panel is open.
class CheatItem::Container final : public CheatItem {
public:
    explicit Container(CheatItems cheats) : CheatItem("Container"), Cheats(std::move(cheats)) {}
    void Update(CheatItems cheats) {
        Cheats = std::move(cheats);
        Updated();
    }
    CheatItems Cheats;
    Signal<> Updated;
};

/// A page of the panel.
struct CheatList {
    std::string Header;
    CheatItems Cheats;
    int Priority = 0;

    /// Sorts by descending priority, then by name.
    bool operator<(const CheatList& other) const {
        return Priority != other.Priority ? Priority > other.Priority : Header < other.Header;
    }
};

class ICheatProvider {
public:
    virtual ~ICheatProvider() = default;
    virtual std::vector<CheatList> Cheats() = 0;
};

/// A request to the panel to show or hide a message.
class CheatEvent final : public Event {
public:
    static constexpr std::string_view SHOW_INFO = "CheatEvent.SHOW_INFO";
    static constexpr std::string_view HIDE_INFO = "CheatEvent.HIDE_INFO";
    CheatEvent(std::string_view type, std::string info) : Event(type), Info(std::move(info)) {}
    const std::string Info;
};

// ---- Shorthands for common controls --------------------------------------------------------------------------------

inline auto CheatButton(std::string label, std::function<void()> act, CheatAction after = CheatAction::None) {
    return std::make_shared<CheatItem::Button>(std::move(label),
                                               [act = std::move(act), after] { return act(), after; });
}

inline auto CheatRow(std::string title, CheatItems cheats) {
    const auto row = std::make_shared<CheatItem::GroupH>(std::move(cheats));
    row->Title = std::move(title);
    return row;
}

inline auto CheatColumn(std::string title, CheatItems cheats) {
    const auto column = std::make_shared<CheatItem::GroupV>(std::move(cheats));
    column->Title = std::move(title);
    return column;
}

/// A number of the game. `set` receives the number that the tester enters. The panel shows what `read` returns, since
/// the number may be limited, or change elsewhere while the panel is open.
inline auto CheatNumber(std::string title, std::function<int()> read, std::vector<int> steps,
                        std::function<void(int)> set) {
    const auto store = [read, set = std::move(set)](int entered) { return set(entered), read(); };
    const auto number = std::make_shared<CheatItem::IncrementInt>(read(), store, std::move(steps));
    number->Title = std::move(title);
    number->Read = std::move(read);
    return number;
}

/// Like `CheatNumber`, but for an amount that can only be changed by adding to it. `add` receives the difference, which
/// may be negative.
inline auto CheatAmount(std::string title, std::function<int()> read, std::vector<int> steps,
                        std::function<void(int)> add) {
    const auto set = [read, add = std::move(add)](int entered) { add(entered - read()); };
    return CheatNumber(std::move(title), read, std::move(steps), set);
}

inline auto CheatChoice(std::string title, std::string value, std::vector<std::string> options,
                        CheatItem::Dropdown::Function handler) {
    const auto choice =
        std::make_shared<CheatItem::Dropdown>(std::move(value), std::move(options), std::move(handler), false);
    choice->Title = std::move(title);
    return choice;
}

}  // namespace Core
