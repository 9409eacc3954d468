#pragma once

#include "Core/Basics/Background.h"
#include "Engine/Native/Native.h"
#include "Engine/Web/Web.h"
#include "Support.h"

/// Installs a fake in the test's context: FakeWeb& web = Install<Web, FakeWeb>();
template<class Service, class Fake> Fake& Install() {
    const auto fake = std::make_shared<Fake>();
    Context::Get().Set<Service>(fake);
    return *fake;
}

/// Records all requests and responds with the test's `answer`, at once unless `pause` is pending.
class FakeWeb final : public Web {
public:
    std::function<WebResponse(const WebRequest&)> answer = [](const WebRequest&) { return WebResponse{.status = 200}; };
    std::vector<WebRequest> requests;
    Task<> pause = Done();  ///< awaited before each response

    Task<WebResponse> Send(WebRequest request, CancelToken token) override {
        token.ThrowIfCanceled();
        requests.push_back(request);
        co_await pause;
        co_return answer(request);
    }
};

/// Records the dialogs and addresses that the game opens. The clipboard works.
class FakeNative final : public Native {
public:
    int answer = 0;  ///< index of the button that is pressed in dialogs
    std::vector<std::string> questions;
    std::vector<std::string> opened;
    bool hasBrowser = true;

    Task<int> Ask(std::string title, std::string text, std::vector<std::string>) override {
        questions.push_back(title + ": " + text);
        return Done(answer);
    }
    Task<bool> OpenAddress(std::string address) override {
        opened.push_back(address);
        return Done(hasBrowser && IsOpenableAddress(address));
    }
    Task<bool> OpenFile(std::filesystem::path file) override {
        opened.push_back(file);
        return Done(hasBrowser && std::filesystem::exists(file));
    }
};

/// Runs background work immediately, so that tests need not wait for it. Installed in every test's context.
class FakeBackground final : public Core::Background {
    void Add(std::function<void()> piece) override { piece(); }
};
