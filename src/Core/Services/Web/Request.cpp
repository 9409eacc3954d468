/*
 * Builder methods collect the parts of a request, Build turns them into a WebRequest, and Run
 * sends that until it succeeds or its attempts are used up. Before each attempt, the host in the
 * address is exchanged for the mirror in use. A failure moves the shared index of that host on, so
 * that other requests leave the failing mirror too. Queued requests pass through SendQueued, where
 * they share a few slots. Setup only affects attempts that begin after it.
 */
#include "Core/Services/Web/Request.h"

#include <algorithm>
#include <deque>
#include <map>

#include "Core/Basics/Hash.h"
#include "Engine/Device/Device.h"

namespace Core {

namespace {

/// The mirrors of all hosts, and the index of the one in use. Each run of the game starts with a random one.
struct Mirrors {
    struct Rotation {
        std::vector<std::string> Hosts;
        size_t Index = 0;
    };
    std::map<std::string, Rotation, std::less<>> Rotations;

    Rotation* Of(std::string_view host) {
        const auto found = Rotations.find(host);
        return found == Rotations.end() ? nullptr : &found->second;
    }
};

/// Returns the host name in an address, without the port.
std::string_view HostOf(std::string_view address) {
    const size_t scheme = address.find("://");
    std::string_view host = address.substr(scheme == std::string_view::npos ? 0 : scheme + 3);
    host = host.substr(0, host.find_first_of("/?#"));
    host.remove_prefix(host.rfind('@') + 1);
    return host.substr(0, host.find(':'));
}

/// Limits how many queued requests are sent at the same time. The others wait until one of them has been answered.
struct RequestQueue {
    struct Limit {
        int Free = 3;
        std::deque<TaskSource<>> Waiting;
    };
    std::shared_ptr<Limit> Slots = std::make_shared<Limit>();
};

Task<WebResponse> SendQueued(WebRequest request, CancelToken token) {
    const auto slots = Current<RequestQueue>().Slots;
    if (slots->Free == 0) {
        const TaskSource<> turn;
        // The callback refers to a local variable, so it is declared after it and thus destroyed
        // before it. A cancelled turn stays in the deque until a finished request takes it out.
        const auto onCancel = token.OnCancel([&turn] { turn.TryCancel(); });
        slots->Waiting.push_back(turn);
        co_await turn.GetTask();
    }
    // Throws before a slot is taken, so that a cancelled request does not change the count.
    token.ThrowIfCanceled();
    --slots->Free;
    // Gives the slot back on every way out, including exceptions. If the next one in line was
    // cancelled, Free stays above 0 and the loop offers the slot to the one after it.
    const Finally leave([&slots] {
        ++slots->Free;
        while (slots->Free > 0 && !slots->Waiting.empty()) {
            const TaskSource<> next = slots->Waiting.front();
            slots->Waiting.pop_front();
            next.TrySet();  // takes the slot at once, unless it was cancelled
        }
    });
    co_return co_await Current<Web>().Send(std::move(request), token);
}

std::string AddQuery(std::string address, const Request::Map& parameters) {
    if (parameters.IsEmpty()) return address;
    // An address that already has a query is continued: "a?x=1" with y = 2 becomes "a?x=1&y=2".
    const char* join = address.find('?') == std::string::npos ? "?" : "&";
    return address + join + EncodeForm({parameters.begin(), parameters.end()});
}

}  // namespace

Request& Request::Method(std::string method) { return _method = std::move(method), *this; }
Request& Request::ContentType(std::string type) { return _contentType = std::move(type), *this; }
Request& Request::Header(const std::string& name, std::string value) {
    _headers[name] = std::move(value);
    return *this;
}
Request& Request::Headers(Map headers) { return _headers = std::move(headers), *this; }
Request& Request::Data(SharedText text) { return _data = std::move(text), *this; }
Request& Request::Timeout(int seconds) { return _timeout = seconds, *this; }
Request& Request::Reattempts(int attempts) { return _reattempts = attempts, *this; }
Request& Request::MaxResponseSize(size_t bytes) { return _maxResponseSize = bytes, *this; }
Request& Request::OnProgress(std::function<void(float)> report) { return _onProgress = std::move(report), *this; }

Request& Request::Parameter(const std::string& name, std::string value) {
    _parameters[name] = std::move(value);
    // The order also matters to Sign, which joins the values in the order of the map.
    if (_isSorted) std::ranges::sort(_parameters);
    return *this;
}

Request& Request::Parameters(Map parameters) {
    _parameters = std::move(parameters);
    _isSorted = false;
    return *this;
}

Request& Request::Sign() {
    constexpr size_t Begin = 11;  // servers use the same position
    const std::string digit = std::to_string(Current<Chance>().Bits() % 10);
    std::string text = digit;
    // The hashed text consists of the digit, the parameter values without their names, and the
    // data. The signature is the digit followed by four characters of the hash, so it has five
    // characters. Anything set later is not covered, and a second call would include the first
    // signature.
    for (const auto& [name, value] : _parameters) text += value;
    return Parameter("s", digit + Hash::Compute(text + _data.Get()).substr(Begin, 4));
}

void Request::Setup(const std::string& host, std::vector<std::string> mirrors) {
    // Keeps every rotation non-empty, which the modulo here and the index and modulo in Run rely
    // on.
    if (mirrors.empty()) return;
    const size_t first = Current<Chance>().Bits() % mirrors.size();
    Current<Mirrors>().Rotations[host] = {std::move(mirrors), first};
}

WebRequest Request::Build() const {
    WebRequest request{.address = _address,
                       .method = _method,
                       .timeout = _timeout,
                       .maxResponseSize = _maxResponseSize,
                       .onProgress = _onProgress};
    Map headers = _headers;
    const bool canSend = _method == "POST" || _method == "DELETE";
    // GET puts the parameters into the address. POST and DELETE do so only if there is data, which
    // then becomes the body; otherwise the parameters become the form. Any other method sends the
    // plain address.
    if (_method == "GET" || (canSend && !_data.Get().empty())) {
        request.address = AddQuery(_address, _parameters);
        // Replaces a content type that was set with Header. The form branch leaves the headers as
        // they are.
        headers["Content-Type"] = _contentType;
        if (canSend) request.body = _data;
    } else if (canSend) {
        request.form = {_parameters.begin(), _parameters.end()};
    }
    request.headers = {headers.begin(), headers.end()};
    return request;
}

// Takes the request by value, because the object on which Execute was called is often a temporary
// that is gone before the response arrives.
Task<WebResponse> Request::Run(Request request, bool queue, CancelToken token) {
    const WebRequest original = request.Build();
    const std::string_view host = HostOf(original.address);
    const size_t begin = static_cast<size_t>(host.data() - original.address.data());
    for (int attempt = 1;; ++attempt) {
        WebRequest sent = original;
        if (const auto* mirrors = Current<Mirrors>().Of(host)) {
            sent.address.replace(begin, host.size(), mirrors->Hosts[mirrors->Index]);
        }
        WebResponse response =
            co_await (queue ? SendQueued(std::move(sent), token) : Current<Web>().Send(std::move(sent), token));
        if (response.IsSuccess()) co_return response;
        // Moves on even after the last attempt, so that the next request begins with another
        // mirror. With three mirrors, index 2 is followed by 0. The rotation is looked up again
        // because Setup may have replaced it during the wait.
        if (auto* mirrors = Current<Mirrors>().Of(host)) mirrors->Index = (mirrors->Index + 1) % mirrors->Hosts.size();
        // Checked after sending, so even a limit of 0 sends the request once.
        if (attempt >= request._reattempts) co_return response;
    }
}

}  // namespace Core
