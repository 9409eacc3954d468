#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Core.h"
#include "Engine/Web/Web.h"

namespace Core {

/// A request to a server. If it fails, it is sent again, each time to the next mirror of its host.
///
///     const WebResponse response = co_await Request(address).Method("POST").Parameter("level", "7").Execute();
///     if (response.IsSuccess()) ...
class Request {
public:
    using Map = OrderedDictionary<std::string, std::string>;

    explicit Request(std::string address) : _address(std::move(address)) {}

    Request& Method(std::string method);
    Request& ContentType(std::string type);
    Request& Header(const std::string& name, std::string value);
    Request& Headers(Map headers);

    /// Parameters are added to the address, or for POST and DELETE without data, sent as a form. Parameters that are
    /// set one by one are sorted by name; a whole map keeps its order.
    Request& Parameter(const std::string& name, std::string value);
    Request& Parameters(Map parameters);
    Request& Data(SharedText text);

    Request& Timeout(int seconds);
    Request& Reattempts(int attempts);       ///< in total
    Request& MaxResponseSize(size_t bytes);  ///< a longer response is an error
    Request& OnProgress(std::function<void(float)> report);

    /// Adds the parameter "s", a signature by which servers recognise the game. It covers only what was set before.
    Request& Sign();

    /// Returns the last response, whether it succeeded or not. Only cancellation by the token throws. Use `queue` for
    /// requests that nothing waits for: few of them are sent at the same time, which leaves bandwidth to others.
    Task<WebResponse> Execute(bool queue = false, CancelToken token = {}) const {
        return Run(*this, queue, std::move(token));
    }

    /// Redirects later requests for this host to its mirrors. An empty list changes nothing.
    static void Setup(const std::string& host, std::vector<std::string> mirrors);

private:
    static Task<WebResponse> Run(Request request, bool queue, CancelToken token);
    WebRequest Build() const;

    std::string _address;
    std::string _method = "GET";
    std::string _contentType = "text/plain";
    Map _headers;
    Map _parameters;
    bool _isSorted = true;
    SharedText _data;
    int _reattempts = 3;
    double _timeout = WebRequest().timeout;
    size_t _maxResponseSize = WebRequest().maxResponseSize;
    std::function<void(float)> _onProgress;
};

}  // namespace Core
