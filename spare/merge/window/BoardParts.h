#pragma once

#include "base/EnumNames.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"

namespace Engine {
class Camera;
class SpriteRenderer;
} // namespace Engine

/// For designers of merge boards: small helpers of effects and of the window around them.
namespace MergeGame {

/// Ends its object when all that came out of its own emitter has gone; it waits for the first.
class ParticleSystemAutoDestroy final : public Engine::Component {
protected:
    void Enabled() override { wasStarted = false; }
    void Update() override;

private:
    bool wasStarted = false;
};

/// Keeps an edge of one rectangle at the middle of another one, also when that changes its size.
class UiRectAnchorSetter final : public Engine::Component {
public:
    enum class RectAnchor : std::uint8_t { Left, Top, Right, Bottom };
    friend ENUM_NAMES(RectAnchor, Left, Top, Right, Bottom);

    Engine::Ref<Engine::RectTransform> rectListener, rectReference; // without a listener it is its own
    RectAnchor targetAnchor = RectAnchor::Bottom;

    void UpdateRect() const;
    void Describe(Base::Fields& f) override { FIELDS(f, rectListener, rectReference, targetAnchor); }

protected:
    void LateUpdate() override { UpdateRect(); }
};

/// What a level has brought for the board.
class MergeMatch3EnergyRewardIcon final : public Engine::Component {
public:
    void EnergyAmount(int amount) const { energyAmountText->SetText("x" + std::to_string(amount)); }
    void Describe(Base::Fields& f) override { FIELDS(f, energyAmountText); }

private:
    Engine::Ref<Engine::Text> energyAmountText;
};

/// A picture in the world fills what the camera sees, as far away as it is. None is left alone.
void SetUpBackground(const Engine::Camera& camera, Engine::SpriteRenderer* background);

} // namespace MergeGame
