/*
 * Serves real HTTP over the loopback interface, with one connection for each prepared response.
 * The constructor opens the socket and starts a thread, which reads a request, records it, sends
 * the response as raw text and closes the connection. A request is recorded before its response is
 * sent, so a test that has received the response finds the request in `requests`.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>
#include <vector>

/// A local HTTP server. It sends the given responses one after another, and records the requests.
class LocalServer {
public:
    explicit LocalServer(std::vector<std::string> responses) {
        _socket = socket(AF_INET, SOCK_STREAM, 0);
        // The port stays 0, so the system chooses a free one, which getsockname() returns below.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
        // Listening begins before the thread starts, so a client can connect as soon as the
        // constructor returns.
        listen(_socket, 8);
        socklen_t length = sizeof address;
        getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &length);
        _port = ntohs(address.sin_port);
        _thread = std::thread([this, responses = std::move(responses)] {
            for (const std::string& response : responses) Serve(response);
        });
    }
    ~LocalServer() {
        // Wakes the thread if it still waits in accept() because fewer requests came than
        // responses were prepared. The socket is closed only after the thread has ended, so its
        // number cannot be reused while the thread needs it.
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
    }

    std::string Address() const { return "http://127.0.0.1:" + std::to_string(_port); }
    std::vector<std::string> requests;

private:
    void Serve(const std::string& response) {
        const int client = accept(_socket, nullptr, nullptr);
        if (client < 0) return;
        std::string request;
        char buffer[4096];
        // The size is unknown until the blank line after the headers has arrived, so the loop goes
        // on until then.
        size_t needed = std::string::npos;
        while (request.size() < needed) {
            const ssize_t count = recv(client, buffer, sizeof buffer, 0);
            if (count <= 0) break;
            request.append(buffer, static_cast<size_t>(count));
            const size_t end = request.find("\r\n\r\n");
            if (end == std::string::npos) continue;
            const size_t length = request.find("Content-Length: ");
            // The blank line takes 4 characters and "Content-Length: " takes 16. With `end` at 100
            // and a length of 9, 113 bytes are needed. A missing header gives npos, which is not
            // below `end`, and counts as an empty body.
            needed = end + 4 + (length < end ? std::stoul(request.substr(length + 16)) : 0);
        }
        requests.push_back(request);
        // Without this flag, a client that has already closed the connection would end the whole
        // test process with SIGPIPE.
        send(client, response.data(), response.size(), MSG_NOSIGNAL);
        close(client);
    }

    int _socket;
    int _port;
    std::thread _thread;
};
