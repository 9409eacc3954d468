/*
 * Runs the real application loop for short, limited times and checks its reactions to window
 * events, focus changes, termination signals and a failing screenshot. The callback given to Run
 * triggers the event from inside the session, and the test then looks at the frames or
 * notifications that were recorded.
 */
#include "Engine/Application.h"

#include <SDL2/SDL.h>

#include <csignal>

#include "Engine/Graphics/Display.h"
#include "Engine/Loop/Clock.h"
#include "Support.h"

namespace {

TEST(ApplicationTest, SleepsWhileItIsMinimised) {
    const auto sendWindowEvent = [](int type) {
        SDL_Event event{.type = SDL_WINDOWEVENT};
        event.window.event = static_cast<Uint8>(type);
        SDL_PushEvent(&event);
    };
    SDL_setenv("SDL_VIDEODRIVER", "dummy", true);
    Context::Get().Set(std::make_shared<Clock>());
    Loop& loop = Current<Loop>();
    int frames = 0;
    // Declared outside the callback, which returns long before the frames to be counted.
    Handle countingFrames;
    Current<Application>().Run({.seconds = 0.4}, "", [&] {
        sendWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
        countingFrames = loop.Every(Phase::EndOfFrame, [&] {
            if (loop.UnscaledTime() < 0.3) {
                ++frames;
                EXPECT_TRUE(Current<Display>().IsHidden);
            } else {
                sendWindowEvent(SDL_WINDOWEVENT_RESTORED);
            }
        });
    });
    EXPECT_GT(frames, 1) << "The game should still run some frames while it is minimised";
    // Ten frames in 0.3 seconds would be one every 30 ms; an unthrottled loop at 60 frames per
    // second would reach about 18.
    EXPECT_LT(frames, 10);
    EXPECT_FALSE(Current<Display>().IsHidden);
    unsetenv("SDL_VIDEODRIVER");
}

TEST(ApplicationTest, FollowsTheDeviceTimeZoneAfterRegainingFocus) {
    // POSIX zone strings count westwards, so "CET-1" lies one hour ahead of UTC. The variable
    // changes before the focus returns, as the new zone has to be picked up at that moment.
    const auto offsetAfterFocus = [](const char* zone) {
        setenv("TZ", zone, true);
        Current<Application>().Notify(Notification::Unfocus);
        Current<Application>().Notify(Notification::Focus);
        return Clock().ZoneOffset(0);
    };
    EXPECT_EQ(offsetAfterFocus("CET-1"), std::chrono::hours(1));
    EXPECT_EQ(offsetAfterFocus("JST-9"), std::chrono::hours(9));
    unsetenv("TZ");
    // Makes the C library forget the last zone, which unsetting the variable alone does not do.
    tzset();
}

/// The game saves on the quit notification, so that must also arrive when the terminal is closed.
TEST(ApplicationTest, QuitsNormallyOnTerminationSignals) {
    for (const int signal : {SIGHUP, SIGINT, SIGTERM}) {
        Application application;
        std::vector<Notification> notifications;
        const Handle listening = application.OnNotification.Listen(
            [&](Notification notification) { notifications.push_back(notification); });
        // The loop's time runs on between sessions, so both limits are relative to it. Ending
        // within 1 second instead of 60 shows that the signal stopped the run.
        const double begin = Current<Loop>().UnscaledTime();
        application.Run({.isHeadless = true, .seconds = begin + 60}, "", [&] {
            // By default this signal kills the process, which would prevent the quit notification.
            std::raise(SIGPIPE);  // the program that read the log was closed with the terminal
            std::raise(signal);
        });
        EXPECT_THAT(notifications, ElementsAre(Notification::Quit));
        EXPECT_LT(Current<Loop>().UnscaledTime(), begin + 1);
    }
}

TEST(ApplicationTest, SendsTheQuitNotificationEvenIfTheScreenshotFails) {
    Application application;
    std::vector<Notification> notifications;
    const Handle listening =
        application.OnNotification.Listen([&](Notification notification) { notifications.push_back(notification); });
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);  // a driver without a graphics card
    // The exception must still reach the caller, with exactly one Quit sent on the way.
    EXPECT_ANY_THROW(application.Run({.isHeadless = true, .seconds = 0.1, .shot = "/nowhere/shot.png"}, "", [] {}));
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
    EXPECT_THAT(notifications, ElementsAre(Notification::Quit));
}

}  // namespace
