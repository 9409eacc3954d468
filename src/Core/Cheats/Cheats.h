#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Core {

/// What a control asks of the panel that shows it.
enum class CheatAction { None, Hide, Quit };

/// A control for testers.
class CheatItem {
public:
    class Button;
    class GroupH;

    explicit CheatItem(std::string kind) : Template(std::move(kind)) {}
    virtual ~CheatItem() = default;
    virtual CheatAction Execute(const std::any& data) = 0;

    const std::string Template;  ///< its kind, which tells the panel how to draw it
    std::string Title;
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

/// Controls in a row.
class CheatItem::GroupH final : public CheatItem {
public:
    explicit GroupH(std::vector<std::shared_ptr<CheatItem>> cheats) : CheatItem("GroupH"), Cheats(std::move(cheats)) {}
    CheatAction Execute(const std::any&) override { return CheatAction::None; }

    const std::vector<std::shared_ptr<CheatItem>> Cheats;
};

/// A page of the panel for testers.
struct CheatList {
    std::string Header;
    std::vector<std::shared_ptr<CheatItem>> Cheats;
    int Priority = 0;
};

/// A module that has such pages.
class ICheatProvider {
public:
    virtual ~ICheatProvider() = default;
    virtual std::vector<CheatList> Cheats() = 0;
};

}  // namespace Core
