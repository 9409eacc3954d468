/*
 * Keeps each snapshot as a JSON file named by its id, and answers the requests that list, create,
 * read, replace and delete them. Uploads pass through ReadUpload before anything is written, and
 * ids become paths through FileOf, or through FindFile where the file has to exist. Nothing is
 * held in memory between requests, so files that were added or changed by hand show up in the next
 * answer.
 */
#include <fmt/format.h>

#include <algorithm>
#include <ctime>
#include <iostream>
#include <random>

#include "Desk.h"
#include "Engine/Basics/Base64.h"
#include "Engine/Device/Files.h"

namespace Desk {

using Engine::JsonTree;

namespace {

/// What is uploaded, as it lies in the file: there the profile can be read, and compared.
JsonTree ReadUpload(const std::string& body) {
    const JsonTree upload = ReadJson(body);
    JsonTree snapshot = JsonTree::object();
    for (const char* key : {"name", "version", "environment", "data"}) {
        if (!upload.is_object() || !upload.contains(key) || !upload[key].is_string())
            throw Refusal(400, fmt::format("A snapshot needs a text \"{}\"", key));
        // Compared as a string_view, because two char pointers would compare addresses. The data
        // is left out here, since it is added below in its decoded form.
        if (key != std::string_view("data")) snapshot[key] = upload[key];
    }
    snapshot["tags"] = upload.value("tags", JsonTree::array());
    snapshot["date"] = FormatTime(std::time(nullptr));
    const auto text = Engine::DecodeBase64(upload["data"].get<std::string>());
    const JsonTree profile = ReadJson(text.value_or(""));
    // A bare number or a list is valid JSON as well, so parsing alone doesn't show that this is a
    // profile.
    if (!profile.is_object()) throw Refusal(400, "This is no profile");
    snapshot["data"] = profile;
    return snapshot;
}

}  // namespace

// An empty result means that the path belongs to somebody else, and the caller can go on asking. A
// request under Root gets either an answer or an exception.
std::optional<JsonTree> Snapshots::Answer(const Request& request) const {
    constexpr std::string_view Root = "/api/v2/prefabs", Data = "/data";
    if (!request.path.starts_with(Root)) return {};
    std::string id = request.path.substr(Root.size());
    if (id.empty() && request.method == "GET") return List();
    if (id.empty() && request.method == "POST") {
        // Read before an id is chosen, so that a refused upload leaves no file behind.
        const JsonTree snapshot = ReadUpload(request.body);
        id = NewId();
        WriteJson(FileOf(id), snapshot);
        return JsonTree{{"id", id}};
    }
    id.erase(0, 1);
    // "/1a2b3c4d/data" has lost its slash by now; cutting the 5 characters of Data leaves the id
    // "1a2b3c4d".
    if (request.method == "GET" && id.ends_with(Data)) {
        id.resize(id.size() - Data.size());
        return ReadJson(Engine::ReadFile(FindFile(id)).value()).at("data");
    }
    // Comes before the method is looked at, so a POST with an id only replaces what exists, and
    // gives it a new date.
    const std::filesystem::path file = FindFile(id);
    if (request.method == "POST") {
        WriteJson(file, ReadUpload(request.body));
    } else if (request.method == "DELETE") {
        std::filesystem::remove(file);
    } else {
        throw Refusal(404, "Nobody knows how to " + request.method + ' ' + request.path);
    }
    return JsonTree::object();
}

/// The oldest first. One that can't be read, perhaps since two changes met in it, leaves the others alone.
JsonTree Snapshots::List() const {
    std::vector<JsonTree> snapshots;
    for (const std::string& id : ListNames(_folder, ".json")) {
        try {
            JsonTree snapshot{{"id", id}};
            snapshot.update(Engine::ParseJson(Engine::ReadFile(FileOf(id)).value()));
            snapshot["data"] = Engine::FormatJson(snapshot.at("data"));
            // Throws here if the date is no text, while only this snapshot is skipped. In the sort
            // below it would cost the whole list.
            snapshot.at("date").get_ref<const std::string&>();
            snapshots.push_back(std::move(snapshot));
        } catch (const std::exception& error) {
            std::cout << "(damaged) " << FileOf(id).string() << ": " << error.what() << std::endl;
        }
    }
    // Dates as FormatTime writes them sort as text in the order of time; those of the same second
    // keep the order of ListNames.
    std::ranges::stable_sort(snapshots, {}, [](const JsonTree& one) { return one["date"].get<std::string>(); });
    return snapshots;
}

/// By chance, so that two people can make one at the same time and join their folders later.
std::string Snapshots::NewId() const {
    std::random_device chance;
    std::string id;
    // Padded to eight digits, so 47 becomes "0000002f"; drawn again while a file has that name.
    do id = fmt::format("{:08x}", chance());
    while (std::filesystem::exists(FileOf(id)));
    return id;
}

std::filesystem::path Snapshots::FileOf(const std::string& id) const { return _folder / (CheckName(id) + ".json"); }

std::filesystem::path Snapshots::FindFile(const std::string& id) const {
    std::filesystem::path file = FileOf(id);
    if (!std::filesystem::exists(file)) throw Refusal(404, "There is no snapshot " + id);
    return file;
}

}  // namespace Desk
