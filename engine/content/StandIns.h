#pragma once

#include "base/Fields.h"
#include "base/Function.h"
#include "base/TypeName.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class ComponentClasses;
class SceneObject;

/// How components of a class look in a stand-in; see StandIns.
struct StandInLook {
    /// In units of the UI; a hundred of them are one unit of the world. 0 = as large as its children.
    Base::Vector2 size;
    /// Adds what the component needs to be seen and pressed. `label` is the name of the field that refers to it.
    std::function<void(Component& component, const std::string& label, const Base::FieldMarks& marks)> decorate = {};
};

/// Makes templates for screens and views that have no design yet: one object for each component that their class refers
/// to, in rows, so that all of them can be seen and pressed.
class StandIns {
public:
    explicit StandIns(const ComponentClasses& classes) : classes(classes) {}

    /// Registers a stand-in for the template at this address, with a T on its root. Several classes for one address are
    /// all put there.
    template <class T>
    void Add(std::string address) {
        roots[std::move(address)].push_back(&ClassOf<T>());
    }
    bool Has(const std::string& address) const { return roots.contains(address); }

    /// Sets the look of all components that are a T, by class or interface. Later calls take precedence.
    template <class T>
    void SetLook(StandInLook look) {
        looks.push_back(
            {[](Component& component) { return dynamic_cast<T*>(&component) != nullptr; }, std::move(look)});
    }

    /// Callback that sets the size of a UI object, and the position of its middle in its parent.
    std::function<void(SceneObject& object, Base::Vector2 middle, Base::Vector2 size)> setRect;
    /// Look of UI objects that have nothing to show; `component` is their RectTransform then.
    StandInLook emptyLook;
    /// Callback that gives the root a background.
    std::function<void(SceneObject& root, Base::Vector2 size)> decorateRoot;
    /// Size of the screen that a stand-in must fit into, in units of the UI.
    Base::Vector2 screenSize{1000, 2000};

    /// Returns null if no stand-in is registered for this address.
    std::shared_ptr<SceneObject> Make(const std::string& address) const;

private:
    friend class StandInBuilder;
    const StandInLook* LookOf(Component& component) const;
    struct Look {
        bool (*fits)(Component& component);
        StandInLook look;
    };

    const ComponentClasses& classes;
    std::map<std::string, std::vector<const ComponentClass*>> roots;
    std::vector<Look> looks;
};

} // namespace Engine
