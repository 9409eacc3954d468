#include <iostream>

#include "Server.h"

namespace Server {

namespace {

std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    for (size_t end = text.find(separator); end != std::string_view::npos; end = text.find(separator)) {
        parts.push_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    parts.push_back(text);
    return parts;
}

/// Prints an event with its own values, which follow its name. The values before the name are common to all events and
/// are left out, except for the session's number in events about sessions.
void PrintEvent(std::string_view line) {
    bool isOwn = false;
    std::string_view session;
    for (const std::string_view pair : Split(line, "#is#")) {
        if (pair.starts_with("event=")) {
            std::cout << pair.substr(pair.find('=') + 1);
            if (pair.starts_with("event=session_")) std::cout << "  " << session;
            isOwn = true;
        } else if (!isOwn && pair.starts_with("session_id=")) {
            session = pair;
        } else if (pair == "eventType=updateUserInfo") {
            std::cout << "(player)";
            isOwn = true;
        } else if (isOwn) {
            std::cout << "  " << pair;
        }
    }
    std::cout << std::endl;
}

}  // namespace

void PrintEvents(const Request& request) {
    const auto batch = request.fields.find("batchParams");
    if (batch == request.fields.end()) {
        std::cout << request.method << ' ' << request.path << ' ' << request.body << std::endl;
        return;
    }
    for (const std::string_view line : Split(batch->second, "#os#")) PrintEvent(line);
}

}  // namespace Server
