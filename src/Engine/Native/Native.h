#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "Engine/Basics/Task.h"

namespace Engine {

/// Functions of the operating system outside the game's window. Tests set a replacement in the context.
class Native {
public:
    virtual ~Native() = default;

    /// Returns the system's language, like "de", or an empty text if it is unknown.
    virtual std::string Language() const;

    /// Returns the system's country, like "DE", or an empty text if it is unknown.
    virtual std::string Country() const;

    /// The system's clipboard. Without a window, the program uses one of its own.
    virtual std::string Clipboard() const;
    virtual void SetClipboard(const std::string& text);

    /// Shows a question in a dialog of the system. Returns the index of the chosen button, or -1 if the player closed
    /// the dialog. The last button is the default, which is returned at once if no dialog can be shown.
    virtual Task<int> Ask(std::string title, std::string text, std::vector<std::string> buttons);

    /// Opens a web page in the browser, or a new e-mail in the mail program. Returns false if that fails or
    /// `IsOpenableAddress` does not allow the address.
    virtual Task<bool> OpenAddress(std::string address);

    /// Opens a file in the default program for its type. Returns false if there is none.
    virtual Task<bool> OpenFile(std::filesystem::path file);

private:
    std::string _clipboard;
};

/// Whether an address may be passed to the system: it begins with http://, https:// or mailto: and contains no spaces
/// or control characters.
bool IsOpenableAddress(std::string_view address);

/// Sets LC_ALL to C.UTF-8 if the player's locale is not installed or not UTF-8. System dialogs would otherwise cut
/// texts off at the first non-ASCII letter. Must run before other threads start, since they may read the environment.
void EnsureUtf8Locale();

}  // namespace Engine
