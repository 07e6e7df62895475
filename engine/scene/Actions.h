#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

/// Calls the first action of this name that a component of the object describes, and answers whether there is one. What
/// it throws is logged.
bool CallAction(const SceneObject& object, std::string_view name, const Base::ActionArgument& argument = {});
bool HasAction(const SceneObject& object, std::string_view name);

/// An action that a template has wired up: `{"on": "Popup", "call": "Close"}`.
struct WiredAction {
    Ref<SceneObject> on;
    std::string call, text;
    float number = 0;

    void Describe(Base::Fields& f) { f("on", on)("call", call)("text", text)("number", number); }
    /// A missing object or action is logged.
    void Call() const;
};

} // namespace Engine
