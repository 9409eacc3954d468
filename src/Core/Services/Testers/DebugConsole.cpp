/*
 * Keeps the latest lines of the log in memory and offers them as a page of the testers' panel. The
 * console is bound eagerly, outside the editor and only in debug or admin builds, so it collects
 * lines before anybody opens the page. `Cheats` hands out a text item filled with the lines so far
 * and remembers it weakly; from then on, `AddLine` rewrites that item with every new line for as
 * long as it exists.
 */
#include <fmt/format.h>

#include <deque>

#include "Core/Basics/AssetsToolkit.h"
#include "Core/Basics/CheatList.h"
#include "Core/Basics/Constants.h"
#include "Core/Basics/EventSystemContainer.h"
#include "Core/Basics/Setup/ProjectInstaller.h"
#include "Core/Basics/TextExtensions.h"
#include "Core/Flow/ActionQueue/ActionQueue.h"
#include "Core/Services/Diagnostics/Diagnostics.h"
#include "Core/Services/Diagnostics/Secrets.h"
#include "Engine/Native/Native.h"

namespace Core {

/// A page of the testers' panel with the latest lines of the log, newest first, and with other diagnostic tools.
class DebugConsole final : public Object, public ICheatProvider {
    DESCRIBED(DebugConsole)
public:
    std::vector<CheatList> Cheats() override;

private:
    void Listen();
    void AddLine(Log::Level level, const std::string& line);
    std::string Text() const;

    static constexpr size_t MaxLines = 60;
    std::deque<std::string> _lines;  // newest first
    // Does not keep the item alive: once its owners drop the page, `AddLine` only stores lines.
    // Each call of `Cheats` replaces it, so only the newest item is kept up to date.
    std::weak_ptr<CheatItem::Text> _shown;
    Handle _listening;
    Diagnostics* _diagnostics = nullptr;
    ActionQueue* _queue = nullptr;
};
DESCRIBE(DebugConsole) {
    is.A<ICheatProvider>();
    is.Injected<&DebugConsole::_diagnostics, &DebugConsole::_queue>();
    is.InjectedBy<&DebugConsole::Listen>();
}

class DebugConsoleInstaller final : public Object, public IProjectInstaller {
    DESCRIBED(DebugConsoleInstaller)
    void InstallBindings(Container& container) override {
        const Constants& build = Current<Constants>();
        if (!build.Editor && (build.Debug || build.Admin)) container.Bind<DebugConsole>().Eagerly();
    }
};
DESCRIBE(DebugConsoleInstaller) { is.A<IProjectInstaller>(); }

void DebugConsole::Listen() {
    _listening =
        _diagnostics->OnLine().Listen([this](Log::Level level, const std::string& line) { AddLine(level, line); });
}

/// Stores a line, and shows it if the page exists.
void DebugConsole::AddLine(Log::Level level, const std::string& line) {
    // Indexed by the numeric value of the level, so the order must match the enum and every level
    // needs a colour.
    constexpr const char* Colours[] = {"#FFF3DE", "#F8B82E", "#FF8A70"};
    // The replacement must come before the line is wrapped below, or it would also break the
    // colour tag added there.
    const std::string text = Replace(WithoutSecrets(line), "<", "\u2039");  // so that it is not read as a tag
    _lines.push_front(fmt::format("<color={}>{}</color>", Colours[static_cast<size_t>(level)], text));
    // One line is added per call, so removing a single one is enough to keep the limit.
    if (_lines.size() > MaxLines) _lines.pop_back();
    if (const auto shown = _shown.lock()) shown->Value = Text();
}

std::string DebugConsole::Text() const { return fmt::format("{}", fmt::join(_lines, "\n")); }

std::vector<CheatList> DebugConsole::Cheats() {
    const auto log = std::make_shared<CheatItem::Text>(Text());
    _shown = log;
    CheatItems tools{CheatButton("Pop-ups", [this] { Log::Info("{}", _queue->ToString()); })};
    if (Current<Constants>().Debug)
        tools.push_back(
            CheatButton("Copy assets", [] { Current<Native>().SetClipboard(TraceResourceLocatorsDetailed()); }));
    auto& input = Current<EventSystemContainer>();
    tools.push_back(std::make_shared<CheatItem::Checkbox>("Blockers", input.Logging,
                                                          [&input](bool isOn) { return input.Logging = isOn; }));
    return {{"LOG", {CheatRow("", std::move(tools)), log}, -1}};
}

}  // namespace Core
