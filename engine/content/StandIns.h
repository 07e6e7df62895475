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

/// How components of a class show themselves in a stand-in.
struct StandInLook {
    /// In units of the UI, a hundred of which are one of the world; 0 is as large as what is below it.
    Base::Vector2 size;
    /// Adds what it takes to be seen and pressed. The label is the name of the field that refers to the component.
    std::function<void(Component& component, const std::string& label, const Base::FieldMarks& marks)> dress = {};
};

/// Makes templates for screens and views that nobody has designed yet: an object for every component that the class
/// refers to, laid out in rows so that all of them can be seen and pressed.
class StandIns {
public:
    explicit StandIns(const ComponentClasses& classes) : classes(classes) {}

    /// A template of this address has a stand-in: a T on its root. Of several all stand there.
    template <class T>
    void Add(std::string address) {
        roots[std::move(address)].push_back(&ClassOf<T>());
    }
    bool Has(const std::string& address) const { return roots.contains(address); }

    /// For all components that are a T, by class or interface. Looks that are set later go first.
    template <class T>
    void SetLook(StandInLook look) {
        looks.push_back(
            {[](Component& component) { return dynamic_cast<T*>(&component) != nullptr; }, std::move(look)});
    }

    /// Gives an object its size, and its middle a place in its parent's.
    std::function<void(SceneObject& object, Base::Vector2 middle, Base::Vector2 size)> place;
    /// For objects of the UI that have nothing to show; the component is their rectangle.
    StandInLook emptyLook;
    /// Gives the root what its parts are seen on.
    std::function<void(SceneObject& root, Base::Vector2 size)> dressRoot;
    /// What a screen has room for.
    Base::Vector2 room{1000, 2000};

    /// None when nothing stands in for this address.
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
