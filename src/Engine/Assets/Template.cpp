/*
 * Turns templates from JSON into scene objects in two steps. When a template is loaded, Expand
 * replaces each node that uses another template by a copy of that template with the node's changes
 * merged in, so that the stored tree is complete. Template::Instantiate then lets a Builder create
 * an object for each node and fill the components, injects them, and only then wakes the tree.
 * Exceptions pick up file names and object paths on their way out. The natural size functions at
 * the end serve the Builder for objects without a "size".
 */
#include "Engine/Assets/Template.h"

#include <fmt/format.h>

#include <ranges>

#include "Engine/Assets/Assets.h"
#include "Engine/Container/ContainerContext.h"
#include "Engine/Container/SceneContext.h"
#include "Engine/Device/Files.h"
#include "Engine/Scene/Scene.h"

namespace Engine {

namespace {

// ---- Templates within templates ------------------------------------------------------------------------------------

constexpr const char* ScopeMark = "$scope";  // marks the root of every template, where paths begin

void Merge(JsonTree& base, const JsonTree& change);

// Applies changes to components and, at any depth, to their members. Two objects are merged, null
// removes the key, and anything else, arrays included, replaces the old value: {"Label": {"Text":
// "Hi"}} changes only the text of a Label that the base already has.
void MergeMembers(JsonTree& base, const JsonTree& change) {
    for (const auto& [key, value] : change.items()) {
        if (value.is_null()) {
            base.erase(key);
        } else if (value.is_object() && base.contains(key) && base[key].is_object()) {
            MergeMembers(base[key], value);
        } else {
            base[key] = value;
        }
    }
}

// Searches for the first part of the path, then recursively for the rest: "Content/Label" looks
// for "Label" below each child named "Content" until one has it. Returns null if none does.
JsonTree* FindChild(JsonTree& children, std::string_view path) {
    const size_t slash = path.find('/');
    for (JsonTree& child : children) {
        if (child.value("name", "") != path.substr(0, slash)) continue;
        if (slash == std::string_view::npos) return &child;
        if (!child.contains("children")) continue;
        if (JsonTree* found = FindChild(child["children"], path.substr(slash + 1))) return found;
    }
    return nullptr;
}

// Changes a child in place if its name or path is found, and otherwise appends it. Children
// without a name are always appended. The changes are applied in order, so a later one can refer
// to a child that an earlier one added.
void MergeChildren(JsonTree& base, const JsonTree& changes) {
    for (JsonTree change : changes) {
        const std::string path = change.value("name", "");
        JsonTree* existing = path.empty() ? nullptr : FindChild(base, path);
        if (existing) {
            // The name may be a path here, which must not become the name of the object.
            change.erase("name");
            Merge(*existing, change);
        } else if (path.find('/') == std::string::npos) {
            base.push_back(std::move(change));
        } else {
            throw JsonException("The template has no child at this path", path);
        }
    }
}

void Merge(JsonTree& base, const JsonTree& change) {
    for (const auto& [key, value] : change.items()) {
        if (key == "children") {
            if (!base.contains(key)) base[key] = JsonTree::array();
            MergeChildren(base[key], value);
        } else if (key == "components") {
            if (!base.contains(key)) base[key] = JsonTree::object();
            MergeMembers(base[key], value);
        } else if (value.is_null()) {
            base.erase(key);
        } else {
            base[key] = value;
        }
    }
}

// Declared early because it and ReadRoot call each other. The depth counts templates within
// templates, not levels of children.
JsonTree Expand(const JsonTree& node, int depth = 0);

JsonTree ReadTree(const std::filesystem::path& file) { return ParseJson(ReadFile(file).value_or("")); }

/// Reads a template that another one uses. Its errors begin with the name of its file.
JsonTree ReadRoot(const std::filesystem::path& file, int depth) {
    try {
        JsonTree root = Expand(ReadTree(file), depth);
        // The mark stays when the caller merges its changes into this root, so the copy remains a
        // scope of its own for links.
        root[ScopeMark] = true;
        return root;
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", file.filename().string(), error.what()));
    }
}

/// Returns the node with all templates that it uses merged into it.
JsonTree Expand(const JsonTree& node, int depth) {
    constexpr int MaxDepth = 20;
    if (depth > MaxDepth) throw JsonException("Templates are nested too deeply, or include each other");
    JsonTree expanded = node;
    if (expanded.contains("template")) {
        const std::string address = expanded["template"];
        // Otherwise Merge would copy the key into the base, and the template would be expanded
        // again when a surrounding node goes through its children.
        expanded.erase("template");
        const Assets::Entry* entry = Current<Assets>().Find(address);
        if (!entry) throw JsonException(fmt::format("There is no template \"{}\"", address), node.value("name", ""));
        JsonTree base = ReadRoot(entry->file, depth + 1);
        Merge(base, expanded);
        expanded = std::move(base);
    }
    if (expanded.contains("children")) {
        // Runs after the merge, so that children added or changed by this node are expanded as
        // well.
        for (JsonTree& child : expanded["children"]) child = Expand(child, depth);
    }
    return expanded;
}

// ---- Instantiation -------------------------------------------------------------------------------------------------

class Builder final : public IObjectLinks {
public:
    // Creates all objects before filling any component, so that a link can refer to every object
    // of the tree. Parents are listed in _created before their children, so the reversed loop
    // handles children first. The root must carry the scope mark and stay unchanged during the
    // call, since _created points to its nodes.
    SceneObject& Build(const JsonTree& root, SceneObject* parent) {
        try {
            SceneObject& rootObject = Create(root, parent);
            for (const auto& [object, node] : _created | std::views::reverse) {
                FillComponents(*object, *node);
                FitRectangle(*object, *node);  // after the children, since the size of a layout depends on them
            }
            return rootObject;
        } catch (...) {
            // The first scope is the root object, whose tree must not stay behind half built.
            if (!_scopes.empty()) _scopes.front()->Destroy();
            throw;
        }
    }

    bool Find(const std::string& path, const std::function<bool(Object&)>& fits) override {
        if (!path.starts_with('#')) throw JsonException(fmt::format("\"{}\" is not a path: paths begin with #", path));
        // Inner templates are created after those around them, so going backwards tries the
        // innermost scope first. Scopes that don't contain the current object are skipped. If a
        // path leads to an object but neither it nor one of its components fits, the search goes
        // on outwards.
        for (auto scope = _scopes.rbegin(); scope != _scopes.rend(); ++scope) {
            if (!_current->IsInside(**scope)) continue;
            SceneObject* found = path == "#" ? *scope : (*scope)->Find(std::string_view(path).substr(1));
            if (!found) continue;
            if (fits(*found)) return true;
            for (const auto& component : found->Components()) {
                if (fits(*component)) return true;
            }
        }
        return false;
    }

private:
    SceneObject& Create(const JsonTree& node, SceneObject* parent) {
        std::string name = "Object";
        Read(node, "name", name);
        SceneObject& object = Current<Scene>().CreateAsleep(std::move(name), parent);
        if (node.contains(ScopeMark)) _scopes.push_back(&object);
        ApplyProperties(object, node);
        if (node.contains("components")) {
            for (const auto& [name, members] : node["components"].items()) {
                // The part from # on only tells components of the same class apart: "Image" and
                // "Image#2" both give the class Image.
                const ClassInfo* info = Classes::Find(name.substr(0, name.find('#')));
                if (!info || !info->make || !info->Is<Component>())
                    throw JsonException(fmt::format("There is no component {}", name), object.Path());
                Arguments none;
                object.Add(std::static_pointer_cast<Component>(info->make(nullptr, none)));
            }
        }
        _created.emplace_back(&object, &node);
        if (node.contains("children")) {
            for (const JsonTree& child : node["children"]) Create(child, &object);
        }
        return object;
    }

    // Returns whether the node has the key. If not, the value stays as it is, so callers set
    // defaults beforehand.
    template<class T> static bool Read(const JsonTree& node, const char* key, T& value) {
        if (!node.contains(key)) return false;
        try {
            JsonForm<T>::Read(node[key], value, {});
        } catch (const JsonException& error) { throw error.Within(key); }
        return true;
    }

    static void ApplyProperties(SceneObject& object, const JsonTree& node) try {
        Transform& transform = object.GetTransform();
        Vector2 point, size, anchor{0, 1}, pivot;
        std::array<float, 4> margins{};
        float number = 0;
        bool isActive = true;
        Read(node, "layer", object.Layer);
        if (Read(node, "active", isActive)) object.SetActive(isActive);
        if (Read(node, "position", point)) {
            transform.DropRect();
            transform.SetLocalPosition(point);
        }
        if (Read(node, "rotation", number)) transform.SetLocalRotation(number);
        if (node.contains("scale") && node["scale"].is_array()) {
            Read(node, "scale", size);
            transform.SetLocalScale(size);
        } else if (Read(node, "scale", number)) {
            transform.SetLocalScale(number);
        }

        for (const char* key : {"at", "from", "size", "stretch", "anchor", "pivot"}) {
            if (node.contains(key)) transform.UseRect();
        }
        if (Read(node, "pivot", pivot)) transform.SetPivot(pivot);
        if (Read(node, "size", size)) transform.SetSizeDelta(size);
        // Stretching ends the method: an "anchor", "at" or "from" beside it has no effect.
        if (Read(node, "stretch", margins)) return transform.Stretch(margins[0], margins[1], margins[2], margins[3]);
        Read(node, "anchor", anchor);
        if (Read(node, "at", point) || Read(node, "from", point)) {
            transform.SetAnchors(anchor, anchor);
            // Templates measure y downwards but the transform upwards, so "at": [540, 80] becomes
            // (540, -80). FitRectangle later adjusts this for the pivot, once the size is known.
            transform.SetAnchoredPosition({point.x, -point.y});
        } else if (node.contains("anchor")) {
            transform.SetAnchors(anchor, anchor);
        }
    } catch (const JsonException& error) { throw error.Within(object.Path()); }

    void FillComponents(SceneObject& object, const JsonTree& node) {
        // Find needs this to choose the scopes that contain the object.
        _current = &object;
        if (!node.contains("components")) return;
        size_t index = 0;
        for (const auto& [name, members] : node["components"].items()) {
            // Create added the components in the order of these entries, so the index pairs each
            // entry with its component.
            Component& component = *object.Components()[index++];
            try {
                Detail::ReadDescribed(component.GetClass(), component.Address(), members,
                                      {.rejectsUnknownMembers = true, .links = this});
            } catch (const JsonException& error) { throw error.Within(name).Within(object.Path()); }
        }
    }

    /// Gives an object without a "size" its natural size, and moves its pivot to where "from" or "at" require it.
    static void FitRectangle(SceneObject& object, const JsonTree& node) {
        Transform& transform = object.GetTransform();
        if (!transform.HasRect() || node.contains("stretch")) return;
        if (!node.contains("size")) {
            // The width comes first because the height may depend on it, as with text that wraps.
            transform.SetSizeDelta({NaturalWidth(object), transform.SizeDelta().y});
            transform.SetSizeDelta({transform.SizeDelta().x, NaturalHeight(object)});
        }
        if (node.contains("from")) {  // so far, the pivot is where the top left corner should be
            // With pivot [0.5, 0.5] and size [600, 90], "from": [240, 35] was stored as (240,
            // -35). The pivot lies (0.5, -0.5) * (600, 90) = (300, -45) from the corner, so the
            // position becomes (540, -80).
            const Vector2 fromCorner = (transform.Pivot() - Vector2{0, 1}) * transform.SizeDelta();
            transform.SetAnchoredPosition(transform.AnchoredPosition() + fromCorner);
        } else if (node.contains("at")) {
            // This is zero for a central pivot. With pivot [0, 1] and size [600, 90] it is (-300,
            // 45), which brings the centre to where "at" wants it.
            const Vector2 fromCentre = (transform.Pivot() - Vector2{0.5f, 0.5f}) * transform.SizeDelta();
            transform.SetAnchoredPosition(transform.AnchoredPosition() + fromCentre);
        }
    }

    std::vector<SceneObject*> _scopes;                               // roots of templates, the outermost first
    std::vector<std::pair<SceneObject*, const JsonTree*>> _created;  // all objects, with their nodes in the template
    SceneObject* _current = nullptr;                                 // the object whose links are being resolved
};

}  // namespace

Template::Template(JsonTree root, std::string file) : _root(Expand(root)), _file(std::move(file)) {
    _root[ScopeMark] = true;
}

std::shared_ptr<Template> Template::LoadAsset(const std::filesystem::path& file) {
    try {
        return std::make_shared<Template>(ReadTree(file), file.string());
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", file.string(), error.what()));
    }
}

SceneObject& Template::Instantiate(SceneObject* parent, Container* container,
                                   const std::function<void(SceneObject&)>& prepare) const {
    SceneObject* object = nullptr;
    try {
        // If this throws, the Builder has already cleaned up its objects, and only the file name
        // has to be added to the message.
        object = &Builder().Build(_root, parent);
    } catch (const JsonException& error) {
        throw std::runtime_error(_file.empty() ? error.what() : fmt::format("{}: {}", _file, error.what()));
    }
    try {
        // A SceneContext inside the template takes precedence over the container that was passed
        // in.
        SceneContext* context = object->GetInChildren<SceneContext>(IncludeInactive);
        if (context)
            container = context->Install().get();
        else if (!container)
            container = ContainerContext::Get().get();
        if (container) {
            for (Component* component : object->GetAllInChildren<Component>(IncludeInactive))
                container->Inject(*component);
        }
        if (context) context->Build();
        // Runs after injection and before waking, so the caller can still change components before
        // their first callback.
        if (prepare) prepare(*object);
        // Under a parent that is still asleep, the new objects are left asleep as well.
        if (!parent || parent->IsAwake()) Current<Scene>().Wake(*object);
    } catch (...) {
        object->Destroy();
        throw;
    }
    return *object;
}

namespace {

/// Returns the natural width or height of an object, or the current one if none of its components has any.
template<class GetSize> float FindNaturalSize(const SceneObject& object, float currentSize, const GetSize& getSize) {
    // Empty until a component has given a size. Comparing a priority with the empty optional
    // yields false, so the first size of 0 or more is accepted whatever its priority. Sizes 50 and
    // 80 with priority 0, then 30 with priority 1, give 50, 80 and finally 30.
    std::optional<int> maxPriority;
    float naturalSize = currentSize;
    for (const INaturalSize* component : object.GetAll<INaturalSize>()) {
        const float size = getSize(*component);
        const int priority = component->SizePriority();
        if (size < 0 || priority < maxPriority) continue;
        naturalSize = priority == maxPriority ? std::max(naturalSize, size) : size;
        maxPriority = priority;
    }
    return naturalSize;
}

}  // namespace

float NaturalWidth(const SceneObject& object) {
    return FindNaturalSize(object, object.GetTransform().Size().x,
                           [](const INaturalSize& component) { return component.NaturalSize().x; });
}

float NaturalHeight(const SceneObject& object) {
    const Vector2 size = object.GetTransform().Size();
    // Measured at the current width, so a caller that changes both must set the width first.
    return FindNaturalSize(object, size.y, [&](const INaturalSize& component) { return component.HeightFor(size.x); });
}

SceneObject& Instantiate(std::string_view address, SceneObject* parent, Container* container) {
    // The template is held only during this call, so the next call reads it again unless someone
    // else keeps it loaded.
    return Current<Assets>().Load<Template>(address)->Instantiate(parent, container);
}

SceneObject& LoadScene(std::string_view address) {
    // Loaded before the scene is cleared, so that a missing or malformed template throws while the
    // old contents are still there. Errors during instantiation come after the clearing.
    const auto scene = Current<Assets>().Load<Template>(address);
    Current<Scene>().Clear();
    return scene->Instantiate();
}

}  // namespace Engine
