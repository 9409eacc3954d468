#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// What the panel does after a control was used.
enum class CheatAction { None, Hide, Quit };

/// A control for testers. The panel shows it by its template and executes it with what the tester chose.
class CheatItem {
public:
    class Text;
    class Button;
    class Dropdown;
    class IncrementInt;
    class GroupH;
    class GroupV;

    explicit CheatItem(std::string_view kind) : Template(kind) {}
    virtual ~CheatItem() = default;
    virtual CheatAction Execute(const std::any& data) = 0;

    const std::string_view Template;
    std::string Title;
};
using CheatItems = std::vector<std::shared_ptr<CheatItem>>;

/// Only shows something.
class CheatItem::Text final : public CheatItem {
public:
    explicit Text(std::string value) : CheatItem("Text"), Value(std::move(value)) {}
    CheatAction Execute(const std::any&) override { return CheatAction::None; }
    std::string Value;
};

class CheatItem::Button final : public CheatItem {
public:
    Button(std::string label, std::function<CheatAction()> executor)
        : CheatItem("Button"), Label(std::move(label)), _executor(std::move(executor)) {}
    CheatAction Execute(const std::any&) override { return _executor(); }
    std::string Label;

private:
    std::function<CheatAction()> _executor;
};

/// Executed with the place of the chosen option; the handler answers with what is shown then.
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
    std::string Value;
    std::vector<std::string> Options;
    Function Handler;
    bool CloseOnExecute;
};

/// Executed with the new number; the handler answers with the one that was stored.
class CheatItem::IncrementInt final : public CheatItem {
public:
    IncrementInt(int value, std::function<int(int)> handler, std::vector<int> steps)
        : CheatItem("IncrementInt"), Value(value), Handler(std::move(handler)), Steps(std::move(steps)) {}
    CheatAction Execute(const std::any& data) override {
        Value = Handler(std::any_cast<int>(data));
        return Action;
    }
    int Value;
    std::function<int(int)> Handler;
    const std::vector<int> Steps;
    CheatAction Action = CheatAction::None;
};

/// Controls in a row.
class CheatItem::GroupH final : public CheatItem {
public:
    explicit GroupH(CheatItems cheats) : CheatItem("GroupH"), Cheats(std::move(cheats)) {}
    CheatAction Execute(const std::any&) override { return CheatAction::None; }
    const CheatItems Cheats;
};

/// Controls in a column.
class CheatItem::GroupV final : public CheatItem {
public:
    explicit GroupV(CheatItems cheats) : CheatItem("GroupV"), Cheats(std::move(cheats)) {}
    CheatAction Execute(const std::any&) override { return CheatAction::None; }
    const CheatItems Cheats;
};

/// One page of the panel.
struct CheatList {
    std::string Header;
    CheatItems Cheats;
    int Priority = 0;
};

/// Every service that implements it is asked when the panel opens.
class ICheatProvider {
public:
    virtual ~ICheatProvider() = default;
    virtual std::vector<CheatList> Cheats() = 0;
};

}  // namespace Core
