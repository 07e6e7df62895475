/*
 * Places a button in a list, labels it and connects its click to a callback.
 */
#include "spare/minigames/repair/LauncherButtons.h"

#include "base/Text.h"

namespace Minigames {

void LauncherButton::SetUp(Engine::SceneObject& parent, int index, Base::Vector2 offset, const std::string& name,
                           std::function<void()> onClick) {
    Object().SetParent(&parent, Engine::Keep::Local);
    Object().SetLocalPosition({offset.x, offset.y, 0});
    Object().SetLocalRotation({});
    Object().SetLocalScale(Base::Vector3::One);
    if (caption) caption->SetText(Base::Upper(Base::Format(captionFormat, Base::ToText(index, "D2"), name)));
    // Each call adds a subscription, so a button that is set up twice would also run its earlier
    // callback.
    connections += Object().Get<Engine::Button>()->Clicked.Subscribe(std::move(onClick));
    Object().SetActive(true);
}

} // namespace Minigames
