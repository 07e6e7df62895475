#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

/// Keeps the buttons for which there is no room on the walls behind one of its own, so that the player sees his room. It
/// says how many of them have something for him. The next touch closes it. Without them it is not there.
class WidgetDrawer final : public Engine::Component {
public:
    /// Where they stand.
    Engine::SceneObject& Place() const { return *place; }
    void Open();
    void Close() const;
    /// One of them has come or gone.
    void Refresh() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Disabled() override { Close(); }
    void Update() override;

private:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::SceneObject> panel, place, badge;
    Engine::Ref<Engine::Text> badgeText;
    std::int64_t openedIn = 0; // a frame by its number
};

} // namespace Dodi
