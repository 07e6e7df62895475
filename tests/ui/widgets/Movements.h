#pragma once

#include "engine/content/Content.h"
#include "tests/engine/UiFixture.h"
#include "ui/RegisterUi.h"
#include "ui/widgets/AnimationBehaviours.h"

namespace Dodi {

/// Fixture for animated parts of screens. Set() changes private fields, as a template would.
struct Movements : Engine::UiTest {
    Movements() { RegisterUi(app.content); }
    void Wait(double seconds) {
        for (double time = 0; time < seconds - 0.001; time += 0.05) app.RunFrame(0.05);
    }
    template <class T>
    static void Set(Engine::Component& component, const char* path, T value) {
        const Base::FoundField field = Base::FindField(component, path);
        ASSERT_TRUE(field) << path;
        *static_cast<T*>(field.field) = std::move(value);
        component.FieldsChanged();
    }
    /// Adds an object with an animation that fades it out within a second.
    AnimationBehaviourBase& AddFade(const char* name) {
        auto& group = root.AddChild(name).Add<Engine::CanvasGroup>();
        auto& fade = group.Object().Add<TweenerFadeAnimationBehaviour>();
        Set(fade, "target", Engine::Ref(&group));
        return fade;
    }
};

} // namespace Dodi
