#pragma once

#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"

namespace Engine {
class Camera;
class SpriteRenderer;
} // namespace Engine

// Small components for templates of merge boards, their effects and their window.
namespace MergeGame {

/// Destroys its object when all particles of its own effect are gone. Waits until the first one has appeared.
class ParticleSystemAutoDestroy final : public Engine::Component {
protected:
    void Enabled() override { wasStarted = false; }
    void Update() override;

private:
    bool wasStarted = false;
};

/// Keeps an edge of one rectangle at the middle of another one.
class UiRectAnchorSetter final : public Engine::Component {
public:
    enum class RectAnchor : std::uint8_t { Left, Top, Right, Bottom };
    friend ENUM_NAMES(RectAnchor, Left, Top, Right, Bottom);

    Engine::Ref<Engine::RectTransform> rectListener, rectReference; // rectListener: null = that of its object
    RectAnchor targetAnchor = RectAnchor::Bottom;

    void UpdateRect() const;
    void Describe(Base::Fields& f) override { FIELDS(f, rectListener, rectReference, targetAnchor); }

protected:
    void LateUpdate() override { UpdateRect(); }
};

/// Shows how much energy for the merge board a level has brought.
class MergeMatch3EnergyRewardIcon final : public Engine::Component {
public:
    /// Sets the amount that is shown.
    void EnergyAmount(int amount) const { energyAmountText->SetText("x" + std::to_string(amount)); }
    void Describe(Base::Fields& f) override { FIELDS(f, energyAmountText); }

private:
    Engine::Ref<Engine::Text> energyAmountText;
};

/// Makes a picture in the world fill the view of the camera. Its distance does not change. Does nothing for null.
void SetUpBackground(const Engine::Camera& camera, Engine::SpriteRenderer* background);

} // namespace MergeGame
