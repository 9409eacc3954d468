#pragma once

#include "Core/Basics/Tasks/Background.h"
#include "Engine/Native/Native.h"
#include "Engine/Web/Web.h"
#include "Support.h"

/// Puts a fake into the test's context: FakeWeb& web = Install<Web, FakeWeb>();
template<class Service, class Fake> Fake& Install() {
    const auto fake = std::make_shared<Fake>();
    Context::Get().Set<Service>(fake);
    return *fake;
}

/// Answers at once, unless it shall pause, with what the test says, and keeps what was sent.
class FakeWeb final : public Web {
public:
    std::function<WebResponse(const WebRequest&)> answer = [](const WebRequest&) { return WebResponse{.status = 200}; };
    std::vector<WebRequest> requests;
    Task<> pause = Done();  ///< comes before the next answers

    Task<WebResponse> Send(WebRequest request, CancelToken token) override {
        token.ThrowIfCanceled();
        requests.push_back(request);
        co_await pause;
        co_return answer(request);
    }
};

/// Keeps what the game asked of the system. The clipboard works.
class FakeNative final : public Native {
public:
    int answer = 0;  ///< the button that is pressed
    std::vector<std::string> questions;
    std::vector<std::string> opened;

    Task<int> Ask(std::string title, std::string text, std::vector<std::string>) override {
        questions.push_back(title + ": " + text);
        return Done(answer);
    }
    bool OpenAddress(const std::string& address) override {
        opened.push_back(address);
        return IsOpenableAddress(address);
    }
};

/// Works at once, so that a test knows when it is done. It is in every test's context.
class FakeBackground final : public Core::Background {
    void Add(std::function<void()> piece) override { piece(); }
};
