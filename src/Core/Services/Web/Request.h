#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Core/Basics/Collections/OrderedDictionary.h"
#include "Core/Core.h"
#include "Engine/Web/Web.h"

namespace Core {

/// A request to a server. It is sent again when it fails, each time to the next mirror of its host.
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

    /// Parameters go into the address, or into a form when the method sends something and there is no data. Single ones
    /// are sorted by their names; a whole map keeps its order.
    Request& Parameter(const std::string& name, std::string value);
    Request& Parameters(Map parameters);
    Request& Data(SharedText text);

    Request& Timeout(int seconds);
    Request& Reattempts(int attempts);     ///< in all
    Request& LargestAnswer(size_t bytes);  ///< a longer one is an error
    Request& OnProgress(std::function<void(float)> report);

    /// Adds the parameter "s", by which servers know the game. It covers what was set before.
    Request& Sign();

    /// Ends with the last answer, good or bad; only the token ends it otherwise. What nobody waits for goes through the
    /// queue, which sends few requests at once and so leaves the line to others.
    Task<WebResponse> Execute(bool queue = false, CancelToken token = {}) const {
        return Run(*this, queue, std::move(token));
    }

    /// From now on, requests to this host go to its mirrors. Without any, it stays as it was.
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
    size_t _largestAnswer = WebRequest().largestAnswer;
    std::function<void(float)> _onProgress;
};

}  // namespace Core
