/*
 * Sends HTTP requests with libcurl on one background thread and delivers the responses on the main
 * thread. Send creates a Transfer, which the main thread owns in a list while the transfer thread
 * works on it through a plain pointer. The pointer travels there in one locked list and comes back
 * in another once the curl handle is closed; only then does Run remove the transfer and complete
 * its task. Progress and the wish to close cross between the threads as atomics. A cancelled
 * transfer takes the same way back as a finished one.
 */
#include "Engine/Web/Web.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <thread>

#include "Engine/Basics/Context.h"
#include "Engine/Basics/Log.h"
#include "Engine/Loop/Loop.h"

namespace Engine {

namespace {

struct Transfer {
    WebRequest request;
    std::atomic<float> progress = 0;
    // Set by the main thread after a cancellation and by the transfer thread at the end of a
    // transfer.
    std::atomic<bool> shouldClose = false;

    // Used by the main thread only.
    TaskSource<WebResponse> source;
    std::unique_ptr<CancelCallback> onCancel;
    float reportedProgress = 0;

    // Used by the transfer thread until the transfer is closed.
    WebResponse response;
    bool isTooLarge = false;
    // Keeps the sent bytes alive, because libcurl does not copy them.
    SharedText sentBody;
    CURL* curl = nullptr;
    curl_slist* headers = nullptr;
};

/// Stores received data. Returning less than the received size aborts the transfer.
size_t ReceiveBody(char* data, size_t size, size_t count, void* receiver) {
    auto& transfer = *static_cast<Transfer*>(receiver);
    std::string& body = transfer.response.body;
    // The subtraction cannot wrap around, because the body never grows beyond the limit. A
    // response of exactly the maximum size is still accepted.
    transfer.isTooLarge = size * count > transfer.request.maxResponseSize - body.size();
    if (transfer.isTooLarge) return 0;
    body.append(data, size * count);
    return size * count;
}

// Gets one header line at a time: "Content-Type: text/html" with its line end is stored as
// "content-type" with the value "text/html". If a name is repeated, the last value stays.
size_t ReceiveHeader(char* data, size_t size, size_t count, void* receiver) {
    auto& headers = static_cast<Transfer*>(receiver)->response.headers;
    const std::string_view line(data, size * count);
    const size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {  // a new response, after a redirection
        headers.clear();
    } else if (colon != std::string_view::npos) {
        std::string name(line.substr(0, colon));
        std::ranges::transform(name, name.begin(), [](char letter) {
            return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
        });
        const size_t begin = line.find_first_not_of(" \t", colon + 1), end = line.find_last_not_of(" \t\r\n");
        // For a value of blanks only, the backward search stops at the colon or before it, so
        // begin > end and the value is empty.
        headers[name] = begin > end || begin == std::string_view::npos ? "" : line.substr(begin, end - begin + 1);
    }
    // Lines without a colon, such as the blank one after the headers, must be reported as consumed
    // too, or libcurl aborts the transfer.
    return size * count;
}

int ReceiveProgress(void* receiver, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    // The total is 0 while the size is unknown; the last progress then stays.
    if (total > 0)
        static_cast<Transfer*>(receiver)->progress = static_cast<float>(received) / static_cast<float>(total);
    return 0;
}

// Runs on the transfer thread. The pointers given to curl refer to the transfer itself, so it must
// stay at its address until Close.
void Prepare(Transfer& transfer) {
    const WebRequest& request = transfer.request;
    CURL* curl = transfer.curl = curl_easy_init();
    curl_easy_setopt(curl, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // Keeps a redirection from leading to another kind of address, such as a local file.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    // Without this, libcurl may use signals for timeouts, which does not suit a program with
    // several threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // a cancelled request does not wait for name resolution
    curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * 1000));
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, ReceiveBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, ReceiveHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, ReceiveProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, request.onProgress ? 0L : 1L);

    transfer.sentBody = request.form.empty() ? request.body : SharedText(EncodeForm(request.form));
    const std::string& body = transfer.sentBody;
    // A POST or PUT without a body still goes through here, so that it announces a length of 0.
    if (!body.empty() || request.method == "POST" || request.method == "PUT") {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.data());
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    }
    // HEAD needs its own option: as a mere custom method, libcurl would wait for a body that never
    // comes.
    if (request.method == "HEAD")
        curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    else if (request.method != "GET")
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, request.method.c_str());
    for (const auto& [name, value] : request.headers)
        transfer.headers = curl_slist_append(transfer.headers, (name + ": " + value).c_str());
    // A name without a value removes the header that libcurl may add itself. Larger bodies are
    // then sent without first waiting for the server's approval.
    transfer.headers = curl_slist_append(transfer.headers, "Expect:");
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, transfer.headers);
}

}  // namespace

/// Runs libcurl on a thread of its own, so that no frame waits for the network.
struct Web::Transfers {
    std::vector<std::unique_ptr<Transfer>> running;
    std::mutex lock;
    // The pointers own nothing; the transfers belong to the running list.
    std::vector<Transfer*> added, closed;  // passed to the transfer thread, and back; protected by the lock
    std::atomic<bool> isEnding = false;
    CURLM* const multi = curl_multi_init();
    // Starts Work at once, so the members that it uses must be declared above.
    std::thread thread{&Transfers::Work, this};
    Handle everyFrame = Current<Loop>().Every(Phase::Tasks, [this] { Run(); });

    ~Transfers() {
        // Must be set before the wake-up. Otherwise the thread could wake, see no end and sleep
        // again, and the join would wait for it.
        isEnding = true;
        curl_multi_wakeup(multi);
        thread.join();
        while (!running.empty()) Remove(running.back().get());  // this cancels it, and its waiter may send another
        curl_multi_cleanup(multi);
    }

    void Add(std::unique_ptr<Transfer> transfer) {
        {
            const std::lock_guard guard(lock);
            added.push_back(transfer.get());
        }
        running.push_back(std::move(transfer));
        // An idle transfer thread would otherwise notice the new transfer only after up to 10
        // seconds.
        curl_multi_wakeup(multi);
    }

    // ---- On the main thread ----

    void Run() {
        if (running.empty()) return;
        std::vector<Transfer*> done;
        {
            const std::lock_guard guard(lock);
            // Taken before Report, so a transfer that closes during the progress calls waits for
            // the next frame.
            done.swap(closed);
        }
        Report();
        std::vector<std::unique_ptr<Transfer>> completed;
        // All are taken out of the list before any task is completed, because code that waits for
        // a response may send a new request and change the list.
        for (const Transfer* transfer : done) completed.push_back(Remove(transfer));
        for (const auto& transfer : completed) transfer->source.TrySet(std::move(transfer->response));
    }

    // The transfer must be in the list; the result of the search is not checked.
    std::unique_ptr<Transfer> Remove(const Transfer* transfer) {
        const auto found = std::ranges::find(running, transfer, &std::unique_ptr<Transfer>::get);
        auto removed = std::move(*found);
        running.erase(found);
        return removed;
    }

    /// Calls the progress functions. They are collected first, because they may send more requests. Their exceptions
    /// are logged, so that responses are still delivered.
    void Report() {
        std::vector<std::pair<std::function<void(float)>, float>> reports;
        for (const auto& transfer : running) {
            if (transfer->source.HasEnded()) {  // cancelled; its caller may no longer exist
                transfer->shouldClose = true;
                continue;
            }
            const float progress = transfer->progress;
            // Without a progress function curl reports none and the value stays 0, so an empty
            // function is never collected here.
            if (std::exchange(transfer->reportedProgress, progress) != progress)
                reports.emplace_back(transfer->request.onProgress, progress);
        }
        for (const auto& [report, progress] : reports) {
            try {
                report(progress);
            } catch (...) { Log::Exception(std::current_exception()); }
        }
    }

    // ---- On the transfer thread ----

    void Work() {
        // A cancellation does not wake the thread, so while transfers are open it looks for one at
        // least every 100 ms.
        constexpr int CancelCheckMilliseconds = 100, IdleMilliseconds = 10'000;
        std::vector<Transfer*> open;
        while (!isEnding) {
            for (Transfer* transfer : TakeAdded()) {
                Prepare(*transfer);
                curl_multi_add_handle(multi, transfer->curl);
                open.push_back(transfer);
            }
            int count = 0;
            curl_multi_perform(multi, &count);
            while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
                if (message->msg != CURLMSG_DONE) continue;
                // Always found, because a handle is listed in open from its start until it is
                // closed.
                Transfer& transfer = **std::ranges::find(open, message->easy_handle, &Transfer::curl);
                const CURLcode result = message->data.result;
                long status = 0;
                curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
                transfer.response.status = static_cast<int>(status);
                if (result != CURLE_OK) transfer.response.error = curl_easy_strerror(result);
                // Replaces curl's message, which would only speak of a failed write.
                if (transfer.isTooLarge) transfer.response.error = "The response is too large";
                // Closing waits until all messages are read, because removing a handle invalidates
                // its message.
                transfer.shouldClose = true;
            }
            std::erase_if(open, [this](Transfer* transfer) {
                if (!transfer->shouldClose) return false;
                Close(*transfer);
                return true;
            });
            curl_multi_poll(multi, nullptr, 0, open.empty() ? IdleMilliseconds : CancelCheckMilliseconds, nullptr);
        }
        // Every handle must leave the multi handle before the destructor cleans that up.
        for (Transfer* transfer : open) Close(*transfer);
    }

    std::vector<Transfer*> TakeAdded() {
        const std::lock_guard guard(lock);
        return std::exchange(added, {});
    }

    // The order matters: the handle leaves the multi handle before its cleanup, and the header
    // list is freed once no handle uses it. Handing the pointer back comes last, since the main
    // thread may then destroy the transfer at any time.
    void Close(Transfer& transfer) {
        curl_multi_remove_handle(multi, transfer.curl);
        curl_easy_cleanup(transfer.curl);
        curl_slist_free_all(transfer.headers);
        const std::lock_guard guard(lock);
        closed.push_back(&transfer);
    }
};

// Both are defined here because Transfers is incomplete in the header, and destroying the pointer
// needs the whole type.
Web::Web() = default;
Web::~Web() = default;

Task<WebResponse> Web::Send(WebRequest request, CancelToken token) {
    // The thread starts with the first request, so a game that sends none has none.
    if (!_transfers) _transfers = std::make_unique<Transfers>();
    auto transfer = std::make_unique<Transfer>();
    transfer->request = std::move(request);
    // The callback has its own copy of the source and no pointer to the transfer. Report sees the
    // cancellation in the next frame.
    transfer->onCancel = token.OnCancel([source = transfer->source] { source.TryCancel(); });
    // Must be taken before the transfer is moved away.
    const Task<WebResponse> response = transfer->source.GetTask();
    _transfers->Add(std::move(transfer));
    return response;
}

// Works on single bytes: a space (32) becomes %20, and a letter of two bytes in UTF-8 becomes two
// such groups.
std::string EncodeForm(const std::vector<std::pair<std::string, std::string>>& values) {
    std::string text;
    const auto encode = [&](std::string_view value) {
        constexpr std::string_view Unescaped = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~";
        constexpr const char* Digits = "0123456789ABCDEF";
        for (const char character : value) {
            if (Unescaped.find(character) != std::string_view::npos) {
                text += character;
            } else {
                // A char may be negative, which would give a wrong index into the digits.
                const auto code = static_cast<unsigned char>(character);
                text += {'%', Digits[code / 16], Digits[code % 16]};
            }
        }
    };
    for (const auto& [name, value] : values) {
        // Even an empty first name leaves "=" in the text, so this test separates every later
        // pair.
        if (!text.empty()) text += '&';
        encode(name);
        text += '=';
        encode(value);
    }
    return text;
}

}  // namespace Engine
