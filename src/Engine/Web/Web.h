#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Basics/Task.h"

namespace Engine {

/// An immutable text. Copies share the same memory, however long it is.
class SharedText {
public:
    SharedText() = default;
    SharedText(std::string text) : _text(std::make_shared<const std::string>(std::move(text))) {}
    SharedText(const char* text) : SharedText(std::string(text)) {}
    const std::string& Get() const {
        static const std::string Empty;
        return _text ? *_text : Empty;
    }
    operator const std::string&() const { return Get(); }
    operator std::string_view() const { return Get(); }

private:
    std::shared_ptr<const std::string> _text;
};

struct WebRequest {
    std::string address;
    std::string method = "GET";
    std::vector<std::pair<std::string, std::string>> headers;
    SharedText body;
    std::vector<std::pair<std::string, std::string>> form;  ///< sent instead of the body, unless empty
    double timeout = 30;                                    ///< in seconds; 0 for none
    size_t maxResponseSize = 64'000'000;                    ///< in bytes, uncompressed; a larger one is an error
    std::function<void(float)> onProgress;                  ///< receives the progress from 0 to 1, if the size is known
};

struct WebResponse {
    int status = 0;     ///< the HTTP status; 0 without a response
    std::string error;  ///< why the transfer failed; empty if it did not
    std::string body;
    std::map<std::string, std::string> headers;  ///< names in lower case

    bool IsSuccess() const { return error.empty() && status > 0 && status < 400; }
};

/// Sends HTTP requests without blocking the game. The task never fails: errors are part of the response. It can only be
/// cancelled. Tests set a replacement in the context.
class Web {
public:
    Web();
    virtual ~Web();
    Web(const Web&) = delete;
    Web& operator=(const Web&) = delete;

    virtual Task<WebResponse> Send(WebRequest request, CancelToken token = {});

private:
    struct Transfers;
    std::unique_ptr<Transfers> _transfers;
};

/// Encodes values for URLs and forms: a=1&b=two%20words.
std::string EncodeForm(const std::vector<std::pair<std::string, std::string>>& values);

}  // namespace Engine
