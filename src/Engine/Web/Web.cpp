#include "Engine/Web/Web.h"

#include <curl/curl.h>
#include <fmt/format.h>

#include <algorithm>

#include "Engine/Basics/Context.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

namespace {

struct Transfer {
    WebRequest request;
    WebResponse response;
    TaskSource<WebResponse> source;
    std::unique_ptr<CancelCallback> onCancel;
    SharedText sent;
    float progress = 0;
    float reported = 0;
    CURL* curl = curl_easy_init();
    curl_slist* headers = nullptr;

    ~Transfer() {
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
    }
};

size_t ReceiveBody(char* data, size_t size, size_t count, void* transfer) {
    static_cast<Transfer*>(transfer)->response.body.append(data, size * count);
    return size * count;
}

size_t ReceiveHeader(char* data, size_t size, size_t count, void* transfer) {
    const std::string_view line(data, size * count);
    const size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {  // an answer that leads elsewhere came before
        static_cast<Transfer*>(transfer)->response.headers.clear();
    } else if (colon != std::string_view::npos) {
        std::string name(line.substr(0, colon));
        std::ranges::transform(name, name.begin(), [](char letter) {
            return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
        });
        const size_t begin = line.find_first_not_of(" \t", colon + 1), end = line.find_last_not_of(" \t\r\n");
        static_cast<Transfer*>(transfer)->response.headers[name] =
            begin > end || begin == std::string_view::npos ? "" : line.substr(begin, end - begin + 1);
    }
    return size * count;
}

int Progress(void* transfer, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    if (total > 0) static_cast<Transfer*>(transfer)->progress = static_cast<float>(now) / static_cast<float>(total);
    return 0;
}

void Prepare(Transfer& transfer) {
    const WebRequest& request = transfer.request;
    CURL* curl = transfer.curl;
    curl_easy_setopt(curl, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // a cancelled request does not wait for the name of its server
    curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * 1000));
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, ReceiveBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, ReceiveHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, Progress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, request.onProgress ? 0L : 1L);

    transfer.sent = request.form.empty() ? request.body : SharedText(EncodeForm(request.form));
    const std::string& sent = transfer.sent;
    if (!sent.empty() || request.method == "POST" || request.method == "PUT") {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, sent.data());
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(sent.size()));
    }
    if (request.method == "HEAD")
        curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    else if (request.method != "GET")
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, request.method.c_str());
    for (const auto& [name, value] : request.headers)
        transfer.headers = curl_slist_append(transfer.headers, (name + ": " + value).c_str());
    transfer.headers = curl_slist_append(transfer.headers, "Expect:");
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, transfer.headers);
}

}  // namespace

struct Web::Transfers {
    CURLM* multi = curl_multi_init();
    std::vector<std::unique_ptr<Transfer>> running;
    Handle everyFrame = Current<Loop>().Every(Phase::Tasks, [this] { Run(); });

    ~Transfers() {
        while (Take([](const auto&) { return true; })) {}  // whoever waits for one may send another
        curl_multi_cleanup(multi);
    }

    void Run() {
        while (Take([](const auto& transfer) { return transfer->source.HasEnded(); })) {}  // they were cancelled
        if (running.empty()) return;
        int left = 0;
        curl_multi_perform(multi, &left);
        Report();
        std::vector<std::unique_ptr<Transfer>> ended;
        while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            const CURLcode result = message->data.result;
            auto transfer = Take([&](const auto& one) { return one->curl == message->easy_handle; });
            long status = 0;
            curl_easy_getinfo(transfer->curl, CURLINFO_RESPONSE_CODE, &status);
            transfer->response.status = static_cast<int>(status);
            if (result != CURLE_OK) transfer->response.error = curl_easy_strerror(result);
            ended.push_back(std::move(transfer));
        }
        for (const auto& transfer : ended) transfer->source.TrySet(std::move(transfer->response));
    }

    /// Takes the first such transfer away from the library.
    template<class Condition> std::unique_ptr<Transfer> Take(const Condition& isWanted) {
        const auto found = std::ranges::find_if(running, isWanted);
        if (found == running.end()) return nullptr;
        auto transfer = std::move(*found);
        running.erase(found);
        curl_multi_remove_handle(multi, transfer->curl);
        return transfer;
    }

    /// Whoever listens may send more.
    void Report() {
        std::vector<std::pair<std::function<void(float)>, float>> reports;
        for (const auto& transfer : running) {
            const float before = std::exchange(transfer->reported, transfer->progress);
            if (before != transfer->progress) reports.emplace_back(transfer->request.onProgress, transfer->progress);
        }
        for (const auto& [report, progress] : reports) report(progress);
    }
};

Web::Web() = default;
Web::~Web() = default;

Task<WebResponse> Web::Send(WebRequest request, CancelToken token) {
    if (!_transfers) _transfers = std::make_unique<Transfers>();
    auto transfer = std::make_unique<Transfer>();
    transfer->request = std::move(request);
    Prepare(*transfer);
    transfer->onCancel = token.OnCancel([source = transfer->source] { source.TryCancel(); });
    const Task<WebResponse> response = transfer->source.GetTask();
    curl_multi_add_handle(_transfers->multi, transfer->curl);
    _transfers->running.push_back(std::move(transfer));
    return response;
}

std::string EncodeForm(const std::vector<std::pair<std::string, std::string>>& values) {
    const auto encode = [](std::string_view text) {
        std::string encoded;
        for (const unsigned char letter : text) {
            const bool isLetter = (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z');
            const bool isSign =
                (letter >= '0' && letter <= '9') || letter == '-' || letter == '_' || letter == '.' || letter == '~';
            if (isLetter || isSign)
                encoded += static_cast<char>(letter);
            else
                encoded += fmt::format("%{:02X}", letter);
        }
        return encoded;
    };
    std::string text;
    for (const auto& [name, value] : values) text += (text.empty() ? "" : "&") + encode(name) + "=" + encode(value);
    return text;
}

}  // namespace Engine
