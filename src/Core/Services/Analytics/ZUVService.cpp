/*
 * Turns game events into numbered text lines, keeps them until the server confirms them, and posts
 * them in batches. Send puts a new line into _accepted, Save moves these lines to the queue
 * together with a snapshot of the numbers, and SendBatch posts the oldest lines and confirms them
 * after a successful response. The queue is touched only in work given to Background, so that work
 * gets copies of _object and _sender instead of reading the members. Nothing is sent unless Run
 * has been started, but lines are saved without it.
 */
#include "Core/Services/Analytics/ZUVService.h"

#include <fmt/format.h>

#include "Core/Basics/Background.h"
#include "Core/Basics/Json/Json.h"
#include "Core/Basics/Persistence.h"
#include "Core/Basics/Random/Random.h"
#include "Core/Basics/TextExtensions.h"
#include "Core/Services/Web/Request.h"
#include "Engine/Device/Files.h"

namespace Core {

// The file is read back under these names, so a renamed entry would no longer find its stored
// number.
DESCRIBE(ZUVObject) {
    is.Stored<&ZUVObject::GlobalSeed>("zuv_g_seed");
    is.Stored<&ZUVObject::SessionSeed>("zuv_s_seed");
    is.Stored<&ZUVObject::SessionID>("zuv_s_id");
    is.Stored<&ZUVObject::ActionID>("zuv_a_id");
}
DESCRIBE(ZUVService) {}

namespace {

constexpr const char* ObjectFile = "ZUV.json";
constexpr const char* PairSeparator = "#is#";

int NewSeed() { return UnseededRandom().Next(0, std::numeric_limits<int>::max()); }

// A missing or empty file counts as a new installation, and so does one that is not valid: it gets
// a new global seed, session ID 0 and action ID 1. UpdateSession increments before use, so the
// first session is number 1.
ZUVObject LoadObject() {
    try {
        if (const auto text = Persistence::Load(ObjectFile); text && !text->empty())
            return Json::Deserialize<ZUVObject>(*text);
    } catch (const JsonException&) {}  // start with new numbers
    return {.GlobalSeed = NewSeed()};
}

/// Replaces separators and line breaks by spaces. A `#` is appended for the search, because the separator that will
/// follow the value starts with it.
std::string WithoutSeparators(std::string text) {
    // Both separators contain a `#`, so a text without one needs no search.
    if (text.find_first_of("#\r\n") == std::string::npos) return text;
    text += '#';
    // The space keeps the parts around a removed separator from joining into a new one. For
    // example, "a#is" becomes "a#is#" with the appended `#`, and then "a ", while "a#b" gets
    // through unchanged.
    for (const std::string_view separator : {std::string_view(PairSeparator), ZUVQueue::SEPARATOR})
        text = Replace(std::move(text), separator, " ");
    for (char& letter : text) {
        if (letter == '\r' || letter == '\n') letter = ' ';
    }
    // If the appended `#` was not used up by a separator, it is still the last character and is
    // removed here.
    if (text.ends_with('#')) text.pop_back();
    return text;
}

// Strings are written without quotes; integers, arrays and objects as JSON text. Booleans and
// floating-point numbers skip the replacement, because their text cannot contain a separator.
std::string TextOf(const JsonTree& value) {
    if (value.is_null()) return "";
    if (value.is_boolean()) return value.get<bool>() ? "True" : "False";
    if (value.is_number_float()) return fmt::format("{}", value.get<double>());
    return WithoutSeparators(value.is_string() ? value.get<std::string>() : FormatJson(value));
}

}  // namespace

ZUVService::ZUVService(Sender sender, std::shared_ptr<ZUVQueue> queue, IDiagnostics* diagnostics)
    : _sender(std::move(sender)), _queue(std::move(queue)), _diagnostics(diagnostics), _object(LoadObject()) {
    SetTag("Game.ZUV.GlobalSeed", _object.GlobalSeed);
    SetTag("Game.ZUV.ActionID", _object.ActionID);
}

void ZUVService::SetTag(const char* tag, int value) const {
    if (_diagnostics) _diagnostics->SetTag(tag, std::to_string(value));
}

void ZUVService::UpdateSession() {
    _isSuspended = false;
    _object.SessionSeed = NewSeed();
    ++_object.SessionID;
    SetTag("Game.ZUV.SessionSeed", _object.SessionSeed);
    SetTag("Game.ZUV.SessionID", _object.SessionID);
    SaveSoon().Forget();
}

// ---- Lines ---------------------------------------------------------------------------------------------------------

void ZUVService::Send(const ZUV::Values& pairs) {
    std::string line = LineOf(pairs);
    // A refused line returns before the action ID is incremented, so it leaves no gap in the
    // numbers. With a separator of 4 bytes, the longest accepted line has 1,048,572 bytes.
    if (!ZUVQueue::Fits(line)) return Log::Error("[ZUV] Service: request is too big ({} bytes)!", line.size());
    _accepted.push_back(std::move(line));
    // The line already carries the old number. After the first line, with zuv_a_id=1, the object
    // holds 2 for the next one.
    SetTag("Game.ZUV.ActionID", ++_object.ActionID);
    SaveSoon().Forget();
}

// The format text spells out the separator between the fixed pairs, so it has to change together
// with PairSeparator.
std::string ZUVService::LineOf(const ZUV::Values& pairs) const {
    std::string line = fmt::format(
        "session_platform={}#is#profile_seed={}#is#zuv_g_seed={}#is#zuv_s_seed={}#is#zuv_s_id={}#is#zuv_a_id={}",
        _sender.Platform, _sender.UserSeed, _object.GlobalSeed, _object.SessionSeed, _object.SessionID,
        _object.ActionID);
    for (const auto& [key, value] : pairs) line += PairSeparator + key + "=" + TextOf(value);
    return line;
}

// ---- Saving --------------------------------------------------------------------------------------------------------

/// Saves after one second, together with all lines accepted in the meantime.
Task<> ZUVService::SaveSoon() {
    constexpr double Pause = 1;
    if (std::exchange(_isSaving, true)) co_return;
    co_await UnscaledDelay(Pause);
    // Reset before saving, so that a line accepted while the disk is busy starts a new delay of
    // its own.
    _isSaving = false;
    co_await Save();
}

/// Saves the numbers before the lines: if the game is killed in between, some are missing, but none is used twice.
Task<> ZUVService::Save() {
    return Write([queue = _queue, file = Persistence::FullPath(ObjectFile),
                  object = Persistence::WithByteOrderMark(Json::Serialize(_object)),
                  lines = std::exchange(_accepted, {})] {
        if (!queue->Add(lines)) Log::Warning("[ZUV] Service: queue limit exceeded!");
        WriteFileSafely(file, object);
        queue->Save();
    });
}

/// Runs the work in the background. Errors, such as a full disk, are only logged, and only once per run.
Task<> ZUVService::Write(std::function<void()> work, const char* what) {
    try {
        co_await Current<Background>().Run(std::move(work));
    } catch (const std::exception& error) {
        if (!std::exchange(_hasLoggedError, true))
            Log::Error("[ZUV] Service: {} exception ({}) - {}", what, TypeNameOf(error), error.what());
    }
}

void ZUVService::Persist() {
    Save().Forget();
    Current<Background>().Finish();
}

void ZUVService::SetUser(std::string userID, std::string userSeed) {
    _sender.UserID = std::move(userID);
    _sender.UserSeed = std::move(userSeed);
    UpdateSession();
}

void ZUVService::Clear() {
    _accepted.clear();
    Write([queue = _queue] { queue->Clear(); }, "clear cache").Forget();
    // A save that is still pending would write the file again, so the background work has to
    // finish before the file is deleted.
    Current<Background>().Finish();
    Persistence::Delete(ObjectFile);
}

// ---- Sending -------------------------------------------------------------------------------------------------------

Task<> ZUVService::Run() {
    constexpr double Pause = 2;
    while (true) {
        // While suspended, the loop keeps running without requests, until UpdateSession resets the
        // flag.
        if (!_isSuspended) co_await SendBatch();
        co_await UnscaledDelay(Pause);
    }
}

Task<> ZUVService::SendBatch() {
    constexpr size_t MaxResponse = 16'000;  // it is not used
    // Moves the lines that still wait for SaveSoon into the queue, so that this batch can include
    // them.
    if (!_accepted.empty()) co_await Save();
    // Copies the sender, because SetUser may change it on the main thread while this runs.
    const auto prepare = [queue = _queue, sender = _sender]() -> SharedText {
        std::string batch = queue->TakeBatch();
        if (batch.empty()) return "";
        return EncodeForm({{"appName", sender.AppName},
                           {"user_id", sender.UserID},
                           {"platform", sender.Platform},
                           {"version", sender.Version},
                           {"batchParams", std::move(batch)}});
    };
    const SharedText form = co_await Current<Background>().Run(prepare);
    if (form.Get().empty()) co_return;
    const WebResponse response = co_await Request(_sender.URL)
                                     .Method("POST")
                                     .ContentType("application/x-www-form-urlencoded")
                                     .Data(form)
                                     .MaxResponseSize(MaxResponse)
                                     .Execute();
    if (response.IsSuccess()) {
        // Captures `form`, so that its long text is also freed in the background.
        co_await Write([queue = _queue, form] { queue->ConfirmBatch(); }, "clear cache");
    } else {
        // The batch is not confirmed, so its lines stay in the queue and are sent again in a later
        // session.
        _isSuspended = true;
        Log::Warning("[ZUV] Service: request failure - {}",
                     response.error.empty() ? std::to_string(response.status) : response.error);
    }
}

}  // namespace Core
