#pragma once

#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"

namespace QuonMinigames {

/// A hint on the panel: a hand that shows a movement again and again, and words where they are needed.
class UITutorialWidget final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    void Show(const std::string& term);
    void Hide();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    Engine::Ref<Engine::SceneObject> hand;
    Engine::Ref<Engine::Text> label;
    /// The way of the hand, from where the widget stands.
    Base::Vector2 from, to;
    float movementSeconds = 1.4f, fadeSeconds = 0.3f;

    bool isShown = false;
    float time = 0;
};

} // namespace QuonMinigames
