#pragma once

#include <string>
#include <vector>

#include "Engine/Basics/Task.h"

namespace Engine {

/// What the system does for the program, outside its own picture. A test puts another one into the context.
class Native {
public:
    virtual ~Native() = default;

    /// The language that the player's system speaks, as in "de"; empty when it doesn't say.
    virtual std::string Language() const;

    /// Where it says the player is, as in "DE"; empty when it doesn't say.
    virtual std::string Country() const;

    /// Without a window, the program has a clipboard of its own.
    virtual std::string Clipboard() const;
    virtual void SetClipboard(const std::string& text);

    /// A window of the system with a question. The answer is the number of a button, or -1 when the player closed it
    /// without one. The last button is the default; it is pressed at once where no such window can be shown.
    virtual Task<int> Ask(std::string title, std::string text, std::vector<std::string> buttons);

    /// Shows a web page in the player's browser. Only addresses of pages and of mail are opened.
    virtual bool OpenAddress(const std::string& address);

private:
    std::string _clipboard;
};

/// Whether an address may be handed to the system: it begins with http://, https:// or mailto:.
bool IsOpenableAddress(std::string_view address);

}  // namespace Engine
