#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace Engine {
class Text;
}

namespace Dodi {

/// Line of text that fades in, can be read for a while, and fades out by itself. Another SetVisible(true) lets it stay
/// longer.
class MetaScreenTextControl final : public Engine::Component {
public:
    void SetVisible(bool isVisible, bool instantly = false);
    /// True from SetVisible(true) until the text has faded out.
    bool IsVisible() const;
    /// Says that there are events from this level on.
    void SetText(int level) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override { SetVisible(false, true); }
    void Update() override;

private:
    Engine::Ref<Engine::Text> text;
    float appearTime = 0.25f, duration = 2; // seconds
    float remainingTime = 0;                // seconds until it fades out; they count while it is fully visible
};

} // namespace Dodi
