#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
}

namespace Dodi {

/// Keeps the buttons of all that can wait behind one of its own, so that the player sees his room. The next touch
/// closes it. Without them it is not there.
class WidgetDrawer final : public Engine::Component {
public:
    /// Whether a button of this template belongs here.
    bool Keeps(const std::string& widget) const;
    /// Where they stand.
    Engine::SceneObject& Place() const { return *place; }
    /// One of them has come or gone.
    void Refresh() const;
    void Describe(Base::Fields& f) override { FIELDS(f, button, panel, place, badge, widgets); }

protected:
    void Created() override;
    void Update() override;

private:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::SceneObject> panel, place, badge;
    std::vector<std::string> widgets; // templates, or their folders
    std::int64_t openedIn = 0;        // a frame by its number
};

} // namespace Dodi
