#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>

#include "Engine/Basics/JsonTree.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

class Container;

/// A tree of scene objects with components, defined in a JSON file: a screen, a board, an effect.
///
///     {
///       "name": "Title",
///       "at": [540, 80], "size": [600, 90],  // the position of the centre, with y down
///       "from": [240, 35],                   // or the position of the top left corner
///       "anchor": [0.5, 1],                  // the point of the parent from which positions are measured (*)
///       "stretch": [40, 0, 40, 0],           // or fills the parent, with margins left, bottom, right and top
///       "pivot": [0.5, 0.5],                 // the centre of rotation and scale (*)
///       "position": [2, 3],                  // or, for an object of the world, its position relative to the parent
///       "rotation": 12, "scale": 1.5, "layer": 5, "active": false,
///       "components": { "Label": { "Text": "Hello", "Colour": "#47204F" } },
///       "children": [ { "template": "interface/button-main", "name": "Ok", "components": { ... } } ]
///     }
///
/// (*) A fraction of the size, with y up: [0, 0] is the lower left corner, and [0.5, 1] the middle of the upper edge.
/// Without an "anchor", "at" and "from" are measured from the parent's top left corner. They always have y down, while
/// "position" has y up.
///
/// Without a "size" or "stretch", an object of the interface gets its natural size, such as that of its picture or
/// text.
///
/// A node with a "template" is a copy of that template's root with changes: members replace those of the root,
/// components are merged by class and children by name, and `null` removes a member or component. To change a deeper
/// object, use a path as the child's name: "Content/Label". A second component of the same class is written as
/// "Image#2".
///
/// The members of a component are the stored members of its description. A link to another object or component is
/// written as its path from the template's root: "#Panel/Title", or "#" for the root itself. If the template has no
/// such path, the templates around it are searched.
///
/// An event lists the methods that it calls: "Button": { "OnClick": ["#Hint.Open"] }. See `SignalForm.h`.
class Template {
public:
    explicit Template(JsonTree root, std::string file = {});
    static std::shared_ptr<Template> LoadAsset(const std::filesystem::path& file);

    /// Creates the tree of objects. Components get no callbacks until all of them have been filled and injected and
    /// `prepare` has been called with the root. They are injected by the template's own `SceneContext` if it has one,
    /// otherwise by the given container or that of the current scene.
    SceneObject& Instantiate(SceneObject* parent = nullptr, Container* container = nullptr,
                             const std::function<void(SceneObject&)>& prepare = nullptr) const;

private:
    JsonTree _root;
    std::string _file;
};

/// Loads the template with this address and instantiates it.
SceneObject& Instantiate(std::string_view address, SceneObject* parent = nullptr, Container* container = nullptr);

/// Replaces the contents of the scene by a template. Objects passed to `Scene::KeepAcrossLoads` stay.
SceneObject& LoadScene(std::string_view address);

/// Implemented by components that know the natural size of their object: a text, a picture, a layout. Templates use it
/// for objects without a "size".
class INaturalSize {
public:
    virtual ~INaturalSize() = default;

    /// Returns the natural width and height. A negative value is ignored, so that other components of the object
    /// decide.
    virtual Vector2 NaturalSize() const = 0;

    /// Returns the natural height at a given width: a narrow text needs more lines.
    virtual float HeightFor(float) const { return NaturalSize().y; }

    /// If several components of an object have a size, the highest priority decides, and among equals the largest size.
    virtual int SizePriority() const { return 0; }
};

/// Return the natural width of an object, and its natural height at its current width. If none of its components has a
/// natural size, they return the current one.
float NaturalWidth(const SceneObject& object);
float NaturalHeight(const SceneObject& object);

}  // namespace Engine
