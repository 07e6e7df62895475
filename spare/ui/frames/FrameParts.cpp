/*
 * Switches or resets parts of a frame as it is shown and hidden. One component enables or disables
 * others that it finds by class name, and the other resets a skeleton when it is disabled itself.
 */
#include "spare/ui/frames/FrameParts.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/SceneObject.h"

namespace Dodi {

void ComponentEnableActiveChangeHandler::ActiveChangeHandle(bool isActive) {
    for (const auto& [object, name] : components) {
        const auto* const componentClass = Engine::App().content.components.Find(name);
        // The loop has no break, so the last component of this class wins.
        Engine::Component* found = nullptr;
        if (object && componentClass)
            for (auto& component : object->AllComponents())
                if (&component->Class() == componentClass) found = component.get();
        // A broken entry is only logged, so the remaining ones are still switched.
        if (found)
            found->SetEnabled(isActive);
        else
            Engine::Log::Error("UnassignedReference in " + Object().Name());
    }
}

void AnimatedSkeletonReseter::Describe(Base::Fields& f) { f("Graphic", Graphic, {.child = "."}); }

void AnimatedSkeletonReseter::Disabled() {
    if (Graphic) Graphic->Reset();
}

} // namespace Dodi
