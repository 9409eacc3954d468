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

/// A text that is never copied, however long it is.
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
    std::vector<std::pair<std::string, std::string>> form;  ///< sent instead of the body
    double timeout = 30;                                    ///< seconds; 0 waits for ever
    size_t largestAnswer = 64'000'000;                      ///< in bytes, unpacked; a longer one is an error
    std::function<void(float)> onProgress;                  ///< from 0 to 1, when the server says how much there is
};

struct WebResponse {
    int status = 0;     ///< 0 when no answer came
    std::string error;  ///< what went wrong on the way
    std::string body;
    std::map<std::string, std::string> headers;  ///< names in small letters

    bool IsSuccess() const { return error.empty() && status > 0 && status < 400; }
};

/// Talks to servers without ever stopping the game. What happens on the way is in the response; only a cancelled token
/// ends the task otherwise. A test puts another one into the context.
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

/// As in addresses and forms: a=1&b=two%20words.
std::string EncodeForm(const std::vector<std::pair<std::string, std::string>>& values);

}  // namespace Engine
