// Replaces all servers of the game, on this machine or for a whole team:
//
//     build/server                          prints the analytics events of the game, one per line
//     build/server --folder FOLDER          stores levels and snapshots of profiles in FOLDER (default: "server")
//     build/server --record FILE            appends all accepted requests to FILE, unchanged
//     build/server --port PORT              listens on PORT (default: 8765); 0 selects any free port
//     build/server --address 0.0.0.0        also accepts requests from other machines
//
//     ./play ZUVServerURL=http://127.0.0.1:8765 Purchase=http://127.0.0.1:8765 SnapshotsServerURL=http://127.0.0.1:8765
//
// The first line of the output is the address. Pressing Enter makes all requests fail, pressing it again makes them
// succeed. If the input is a pipe, the server exits when the pipe is closed, or when the process that started it exits.

#include <httplib.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <fstream>
#include <iostream>
#include <mutex>
#include <thread>

#include "Server.h"

namespace {

constexpr size_t MaxBodySize = 16 << 20;  ///< in bytes; far more than any level or profile needs
constexpr size_t Threads = 64;            ///< many, because an idle connection occupies one until its timeout
constexpr time_t Timeout = 5;             ///< of connections, in seconds

/// Reads the fields of a form. The library itself only accepts short forms.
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

/// Whether the end of the input means that the server should exit: true for a pipe, a socket or a terminal, but not for
/// a server that was started in the background without an input.
bool HasKeeper() {
    struct stat input{};
    return fstat(STDIN_FILENO, &input) == 0 &&
           (S_ISFIFO(input.st_mode) || S_ISSOCK(input.st_mode) || isatty(STDIN_FILENO));
}

}  // namespace

int main(int count, char** arguments) {
    std::map<std::string, std::string> options{
        {"--folder", "server"}, {"--port", "8765"}, {"--address", "127.0.0.1"}, {"--record", ""}};
    for (int i = 1; i < count; i += 2) {
        if (!options.contains(arguments[i]) || i + 1 == count) {
            std::cerr << "Usage: server [--folder FOLDER] [--port PORT] [--address ADDRESS] [--record FILE]\n";
            return 2;
        }
        options[arguments[i]] = arguments[i + 1];
    }
    const std::filesystem::path folder = options["--folder"];
    const Server::Levels levels(folder / "levels");
    const Server::Snapshots snapshots(folder / "snapshots");
    std::ofstream record;
    if (!options["--record"].empty()) record.open(options["--record"], std::ios::app);
    if (!record) {
        std::cerr << "Cannot write to the file of --record: " << options["--record"] << '\n';
        return 1;
    }

    std::atomic<bool> isFailing = false;
    std::mutex oneAtATime;
    const auto answer = [&](const Server::Request& request) -> Engine::JsonTree {
        if (auto answer = levels.Answer(request)) return *answer;
        if (auto answer = snapshots.Answer(request)) return *answer;
        Server::ShowPlay(request);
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
        if (isFailing) return refuse(503, "The server rejects all requests until Enter is pressed in its terminal");
        if (asked.has_header("Origin")) return refuse(403, "The server does not answer requests from web pages");
        if (body.size() > MaxBodySize) return refuse(413, "The request is larger than 16 MB");
        record << asked.method << ' ' << asked.target << '\n' << body << std::endl;
        Server::Request request{asked.method, asked.path, {asked.params.begin(), asked.params.end()}, body};
        if (asked.get_header_value("Content-Type").starts_with("application/x-www-form-urlencoded"))
            ReadForm(body, request.fields);
        try {
            response.set_content(Engine::FormatJson(answer(request)), "application/json");
        } catch (const Server::Refusal& refusal) {
            refuse(refusal.status, refusal.what());
        } catch (const std::exception& error) {
            std::cerr << error.what() << std::endl;  // the caller may stop reading std::cout after the address
            refuse(500, "The server failed; its terminal shows the error");
        }
    };
    const auto receiveBody = [&](const httplib::Request& request, httplib::Response& response,
                                 const httplib::ContentReader& read) {
        std::string body;
        read([&](const char* part, size_t size) {
            if (body.size() <= MaxBodySize) body.append(part, size);
            return true;  // read to the end, since the next request uses the same connection
        });
        receive(request, response, body);
    };

    httplib::Server server;
    server.set_socket_options([](int socket) {  // the library's default options let two servers share a port
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    server.new_task_queue = [] { return new httplib::ThreadPool(Threads); };
    server.set_read_timeout(Timeout);
    server.set_write_timeout(Timeout);
    server.set_keep_alive_timeout(Timeout);
    server.Get(".*", [&](const auto& request, auto& response) { receive(request, response, ""); });
    server.Post(".*", receiveBody).Put(".*", receiveBody).Delete(".*", receiveBody);

    const std::string& address = options["--address"];
    const int wanted = std::atoi(options["--port"].c_str());
    const int port = wanted == 0                            ? server.bind_to_any_port(address)
                     : server.bind_to_port(address, wanted) ? wanted
                                                            : -1;
    if (port < 0) {
        std::cerr << "Cannot listen on port " << wanted << " of " << address
                  << ". If it is in use, choose another one: server --port 9000\n";
        return 1;
    }
    std::cout << "http://" << address << ':' << port << std::endl;
    std::thread([&] {
        for (std::string line; std::getline(std::cin, line);) {
            isFailing = !isFailing;
            std::cout << (isFailing ? "All requests fail now." : "Requests succeed again.") << std::endl;
        }
        if (!HasKeeper()) return;
        const std::lock_guard lock(oneAtATime);  // waits for the request being answered
        std::quick_exit(0);
    }).detach();
    return server.listen_after_bind() ? 0 : 1;
}
