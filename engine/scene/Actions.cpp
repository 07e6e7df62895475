/*
 * Finds an action that a component describes under a given name, and calls it. HasAction() and
 * CallAction() share FindAction(), which shows an ActionFinder to one component after another
 * until a match is stored.
 */
#include "engine/scene/Actions.h"

#include "engine/app/Log.h"

namespace Engine {

namespace {

class ActionFinder final : public Base::Fields {
public:
    explicit ActionFinder(std::string_view name) : name(name) {}
    Base::FieldAction found{};

private:
    void Field(const char*, void*, const Base::FieldType&, const Base::FieldMarks&) override {}
    void Action(const char* actionName, const Base::FieldAction& action) override {
        // A set `call` marks the search as over, so a later action of the same name cannot replace
        // the first.
        if (!found.call && name == actionName) found = action;
    }
    const std::string_view name;
};

Base::FieldAction FindAction(const SceneObject& object, std::string_view name) {
    ActionFinder finder(name);
    for (auto& component : object.AllComponents())
        if (!finder.found.call && !component->IsDestroyed()) component->Describe(finder);
    return finder.found;
}

} // namespace

bool HasAction(const SceneObject& object, std::string_view name) { return FindAction(object, name).call != nullptr; }

bool CallAction(const SceneObject& object, std::string_view name, const Base::ActionArgument& argument) {
    const auto action = FindAction(object, name);
    if (action.call) Guarded("the action " + std::string(name), [&] { action.call(action.owner, argument); });
    // True means that the action was found, even if it threw.
    return action.call != nullptr;
}

} // namespace Engine
