// Stands in for all servers of the game, on this machine or for a whole team:
//
//     build/desk                          shows what the game tells of a player, line by line
//     build/desk --folder FOLDER          keeps levels and snapshots of profiles there ("desk" otherwise)
//     build/desk --record FILE            adds to the file all that the game tells, as it came
//     build/desk --port PORT              8765 otherwise; 0 takes any that is free
//     build/desk --address 0.0.0.0        is there for other machines, too
//
//     ./play ZUVServerURL=http://127.0.0.1:8765 Purchase=http://127.0.0.1:8765 SnapshotsServerURL=http://127.0.0.1:8765
//
// The enter key lets every answer fail, and the next one lets them succeed again. The first line is the address.
// Whoever starts it with a pipe for its input ends it by closing that, or by ending himself.

#include <httplib.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <fstream>
#include <iostream>
#include <mutex>
#include <thread>

#include "Desk.h"

namespace {

constexpr size_t LargestBody = 16 << 20;  ///< far more than any level or profile has
constexpr size_t Threads = 64;            ///< who connects and says nothing holds one of them for a while
constexpr time_t Patience = 5;            ///< so many seconds

/// The fields of a form. The library takes only short ones.
void ReadForm(std::string_view form, std::map<std::string, std::string>& fields) {
    const auto decode = [](std::string_view text) {
        std::string decoded;
        for (size_t i = 0; i < text.size(); ++i) {
            const bool isCode =
                text[i] == '%' && i + 2 < text.size() && std::isxdigit(text[i + 1]) && std::isxdigit(text[i + 2]);
            if (isCode) {
                decoded += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
                i += 2;
            } else {
                decoded += text[i] == '+' ? ' ' : text[i];
            }
        }
        return decoded;
    };
    while (!form.empty()) {
        const std::string_view pair = form.substr(0, form.find('&'));
        const size_t middle = std::min(pair.find('='), pair.size());
        fields[decode(pair.substr(0, middle))] = decode(pair.substr(std::min(middle + 1, pair.size())));
        form.remove_prefix(std::min(pair.size() + 1, form.size()));
    }
}

/// Nobody may be at the keyboard of a server that runs by itself.
bool HasKeeper() {
    struct stat input{};
    return fstat(STDIN_FILENO, &input) == 0 &&
           (S_ISFIFO(input.st_mode) || S_ISSOCK(input.st_mode) || isatty(STDIN_FILENO));
}

}  // namespace

int main(int count, char** arguments) {
    std::map<std::string, std::string> options{
        {"--folder", "desk"}, {"--port", "8765"}, {"--address", "127.0.0.1"}, {"--record", ""}};
    for (int i = 1; i < count; i += 2) {
        if (!options.contains(arguments[i]) || i + 1 == count) {
            std::cerr << "desk [--folder FOLDER] [--port PORT] [--address ADDRESS] [--record FILE]\n";
            return 2;
        }
        options[arguments[i]] = arguments[i + 1];
    }
    const std::filesystem::path folder = options["--folder"];
    const Desk::Levels levels(folder / "levels");
    const Desk::Snapshots snapshots(folder / "snapshots");
    std::ofstream record;
    if (!options["--record"].empty()) record.open(options["--record"], std::ios::app);
    if (!record) {
        std::cerr << "Nothing can be written to " << options["--record"] << '\n';
        return 1;
    }

    std::atomic<bool> isFailing = false;
    std::mutex oneAtATime;
    const auto answer = [&](const Desk::Request& request) -> Engine::JsonTree {
        if (auto answer = levels.Answer(request)) return *answer;
        if (auto answer = snapshots.Answer(request)) return *answer;
        Desk::ShowPlay(request);
        if (request.path == "/purchase/verify") return {{"status", "PURCHASED"}};
        return Engine::JsonTree::object();
    };
    const auto receive = [&](const httplib::Request& asked, httplib::Response& response, const std::string& body) {
        const std::lock_guard lock(oneAtATime);
        const auto refuse = [&](int status, const std::string& reason) {
            std::cout << "(refused) " << asked.target << (reason.empty() ? "" : "  ") << reason << std::endl;
            response.status = status;
            response.set_content(Engine::FormatJson({{"error", reason}}), "application/json");
        };
        if (isFailing) return refuse(503, "The desk lets every answer fail now");
        if (asked.has_header("Origin")) return refuse(403, "Web pages have no business here");
        if (body.size() > LargestBody) return refuse(413, "This is too large");
        record << asked.method << ' ' << asked.target << '\n' << body << std::endl;
        Desk::Request request{asked.method, asked.path, {asked.params.begin(), asked.params.end()}, body};
        if (asked.get_header_value("Content-Type").starts_with("application/x-www-form-urlencoded"))
            ReadForm(body, request.fields);
        try {
            response.set_content(Engine::FormatJson(answer(request)), "application/json");
        } catch (const Desk::Refusal& refusal) {
            refuse(refusal.status, refusal.what());
        } catch (const std::exception& error) {
            std::cerr << error.what() << std::endl;  // whoever started it may read only the address
            refuse(500, "The desk failed, and says why on its own screen");
        }
    };
    const auto receiveBody = [&](const httplib::Request& request, httplib::Response& response,
                                 const httplib::ContentReader& read) {
        std::string body;
        read([&](const char* part, size_t size) {
            if (body.size() <= LargestBody) body.append(part, size);
            return true;  // to the end: the next request comes on the same line
        });
        receive(request, response, body);
    };

    httplib::Server server;
    server.set_socket_options([](int socket) {  // the library's own let two servers share a port
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    server.new_task_queue = [] { return new httplib::ThreadPool(Threads); };
    server.set_read_timeout(Patience);
    server.set_write_timeout(Patience);
    server.set_keep_alive_timeout(Patience);
    server.Get(".*", [&](const auto& request, auto& response) { receive(request, response, ""); });
    server.Post(".*", receiveBody).Put(".*", receiveBody).Delete(".*", receiveBody);

    const std::string& address = options["--address"];
    const int wanted = std::atoi(options["--port"].c_str());
    const int port = wanted == 0                            ? server.bind_to_any_port(address)
                     : server.bind_to_port(address, wanted) ? wanted
                                                            : -1;
    if (port < 0) {
        std::cerr << "The port " << wanted << " of " << address << " is taken. Name another one: desk --port 9000\n";
        return 1;
    }
    std::cout << "http://" << address << ':' << port << std::endl;
    std::thread([&] {
        for (std::string line; std::getline(std::cin, line);) {
            isFailing = !isFailing;
            std::cout << (isFailing ? "Every answer fails now." : "Answers succeed again.") << std::endl;
        }
        if (!HasKeeper()) return;
        const std::lock_guard lock(oneAtATime);  // what was begun is finished
        std::quick_exit(0);
    }).detach();
    return server.listen_after_bind() ? 0 : 1;
}
