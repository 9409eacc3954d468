// Receives on this machine what the game tells its servers, and shows it line by line:
//
//     build/collector [PORT] [FILE]                             (the file gets everything as it came)
//     ./play ZUVServerURL=http://localhost:8765 Purchase=http://localhost:8765
//
// The enter key lets every answer fail, and the next one lets them succeed again.

#include <httplib.h>

#include <atomic>
#include <fstream>
#include <iostream>
#include <mutex>
#include <string_view>
#include <thread>
#include <vector>

namespace {

// The parts are views into the text, so the text has to outlive them. "a#os#b" gives "a" and "b";
// a text without the separator comes back as a single part, even when it is empty.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    for (size_t end = text.find(separator); end != std::string_view::npos; end = text.find(separator)) {
        parts.push_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    parts.push_back(text);
    return parts;
}

/// The text of a field of a form. The library takes only short ones.
std::string Decode(std::string_view text) {
    std::string decoded;
    // An & inside the value arrives as %26, so the first bare & ends the field. Looking for it
    // after decoding would cut such values short.
    for (size_t i = 0; i < text.size() && text[i] != '&'; ++i) {
        // "%23" becomes "#", and i skips its two digits. A % with fewer than two characters after
        // it stays as it is.
        if (text[i] == '%' && i + 2 < text.size()) {
            decoded += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

/// The event with its own values; what all events say comes before it.
void ShowLine(std::string_view line) {
    bool isOwn = false;
    // "a=1#is#event=win#is#level=3" prints "win  level=3": a=1 is dropped because isOwn is still
    // false when it comes.
    for (const std::string_view pair : Split(line, "#is#")) {
        if (pair.starts_with("event=")) {
            std::cout << pair.substr(pair.find('=') + 1);
            isOwn = true;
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

int main(int count, char** arguments) {
    const int wanted = count > 1 ? std::atoi(arguments[1]) : 8765;  // 0 takes any that is free
    std::ofstream store;
    if (count > 2) store.open(arguments[2], std::ios::app);

    httplib::Server server;
    std::atomic<bool> isFailing = false;
    std::mutex oneAtATime;
    const auto receive = [&](const httplib::Request& request, httplib::Response& response, const std::string& body) {
        // The library answers requests on several threads; the lock keeps their lines from mixing
        // on the screen and in the file.
        const std::lock_guard lock(oneAtATime);
        if (isFailing) {
            response.status = 503;
            std::cout << "(refused) " << request.target << std::endl;
            return;
        }
        // Refused requests have returned before this and are not stored. Without a FILE the stream
        // was never opened, and what is written to it is dropped.
        store << request.method << ' ' << request.target << '\n' << body << std::endl;
        const size_t batch = body.find("batchParams=");
        if (batch != std::string::npos) {
            // In "a=1&batchParams=x%23os%23y&b=2" the name is found at 4 and its = at 15, so
            // decoding starts at 16 and gives "x#os#y". The result needs a name of its own, since
            // the views from Split point into it.
            const std::string lines = Decode(std::string_view(body).substr(body.find('=', batch) + 1));
            for (const std::string_view line : Split(lines, "#os#")) ShowLine(line);
        } else {
            std::cout << request.method << ' ' << request.target << ' ' << body << std::endl;
        }
        response.set_content(request.path == "/purchase/verify" ? R"({"status": "PURCHASED"})" : "{}",
                             "application/json");
    };
    const auto receiveBody = [&](const httplib::Request& request, httplib::Response& response,
                                 const httplib::ContentReader& read) {
        std::string body;
        // The body may come in several parts; returning true asks for the next one.
        read([&](const char* part, size_t size) { return body.append(part, size), true; });
        receive(request, response, body);
    };
    server.Get(".*", [&](const auto& request, auto& response) { receive(request, response, ""); });
    server.Post(".*", receiveBody).Put(".*", receiveBody).Delete(".*", receiveBody);

    // A failed bind and a negative number both end as -1. An argument that doesn't start with a
    // number is 0 for atoi, so it takes a free port, too.
    const int port = wanted > 0 && server.bind_to_port("127.0.0.1", wanted) ? wanted
                     : wanted == 0                                          ? server.bind_to_any_port("127.0.0.1")
                                                                            : -1;
    if (port < 0) {
        std::cerr << "The port " << wanted << " is taken. Name another one: collector 9000\n";
        return 1;
    }
    std::cout << "http://localhost:" << port << std::endl;
    // Reading the keyboard blocks, and so does listening, so each has its own thread. When the
    // input ends, only this thread does; the server goes on with the last state.
    std::thread([&] {
        for (std::string line; std::getline(std::cin, line);) {
            isFailing = !isFailing;
            std::cout << (isFailing ? "Every answer fails now." : "Answers succeed again.") << std::endl;
        }
    }).detach();
    return server.listen_after_bind() ? 0 : 1;
}
