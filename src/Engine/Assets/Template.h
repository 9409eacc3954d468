#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>

#include "Engine/Basics/JsonTree.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

class Container;

/// A screen, a board, an effect: a tree of objects with components, written as a JSON file.
///
///     {
///       "name": "Title",
///       "at": [540, 80], "size": [600, 90],       // the centre, from the parent's top left corner, y down; or
///       "from": [240, 35],                        // the top left corner. Without a size, the picture's own counts
///       "anchor": [0.5, 1],                       // measures from here instead: (0, 0) is the parent's lower left
///       "stretch": [40, 0, 40, 0],                // or fills the parent: margins left, bottom, right, top
///       "pivot": [0.5, 0.5],
///       "position": [2, 3],                       // or a place in the world, or in a piece of world on a screen
///       "rotation": 12, "scale": 1.5, "layer": 5, "active": false,
///       "components": { "Label": { "Text": "Hello", "Colour": "#47204F" } },
///       "children": [ { "template": "interface/button", "name": "Ok", "components": { ... } } ]
///     }
///
/// A node with a "template" takes that template's root and changes it: members replace members, components are merged
/// by class and children by name, and `null` removes. A child's name may be a path, "Content/Label", to change what
/// lies deeper. A second component of one class is called "Image#2".
///
/// Members of components are those of their descriptions. One that points at another object or component says its path
/// from the template's root: "#Panel/Title"; "#" is the root itself. A path that the template does not know is looked
/// for in the templates around it.
///
/// Events say what they do: "Button": { "OnClick": ["#Hint.Open"] }. `SignalForm.h` tells more.
class Template {
public:
    explicit Template(JsonTree root, std::string file = {});
    static std::shared_ptr<Template> LoadAsset(const std::filesystem::path& file);

    /// Makes the tree. Every component gets its members, then its injection from the container (by default that of the
    /// current scene), and only then does anything wake. `prepare` gets the root before that.
    SceneObject& Instantiate(SceneObject* parent = nullptr, Container* container = nullptr,
                             const std::function<void(SceneObject&)>& prepare = nullptr) const;

private:
    JsonTree _root;
    std::string _file;
};

/// The same, by address.
SceneObject& Instantiate(std::string_view address, SceneObject* parent = nullptr, Container* container = nullptr);

/// Puts a template in the place of everything that was not told to survive.
SceneObject& LoadScene(std::string_view address);

/// Knows how large its object wants to be: a text, a picture, a layout. Templates ask it where they give no size.
class INaturalSize {
public:
    virtual ~INaturalSize() = default;

    /// Where one of the two is negative, others on the object decide.
    virtual Vector2 NaturalSize() const = 0;

    /// The height that it needs at this width. Texts get higher when they are narrow.
    virtual float HeightFor(float) const { return NaturalSize().y; }

    /// Of several on one object the highest counts, and among equals the largest size.
    virtual int SizePriority() const { return 0; }
};

/// How wide an object wants to be, and how high at the width that it has; by default it stays as it is.
float NaturalWidth(const SceneObject& object);
float NaturalHeight(const SceneObject& object);

}  // namespace Engine
