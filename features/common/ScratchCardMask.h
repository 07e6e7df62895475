#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "sdk/sound/SoundManager.h"

#include <algorithm>
#include <vector>

namespace Engine {
class ParticleEffect;
class Sprite;
class Texture;
class TextureImage;
} // namespace Engine

namespace Dodi {

/// A layer that the player rubs off with his finger. How much of it is gone is counted in cells; when it is enough, the
/// rest goes by itself. Each time it is enabled it is whole again.
class ScratchCardMask final : public Engine::Component, public Engine::DragHandler {
public:
    Base::Signal<float /*progress*/, bool /*isRevealed*/> RevealProgressChanged;
    /// Where the finger is, on the screen.
    Base::Signal<Base::Vector2> Rubbed;

    void Restore() { Restore(picture.get()); }
    /// The layer is a copy of this; none: silver.
    void Restore(const Engine::Sprite* newPicture);
    /// The layer is gone there, too, without a finger. In shares of the card.
    void Wipe(Base::Vector2 point) { Stamp(point); }
    /// For something that wipes in place of the finger: where it is, in the world.
    void RubTo(Base::Vector3 place, bool isFirst);
    void RevealAt(float progress) { revealedAt = progress; }
    /// How far its traces reach up and down, in shares of the card's height.
    void SetBrushRadius(float radius) { brushRadius = radius; }
    /// All that is left.
    void Reveal();
    float RevealProgress() const {
        return static_cast<float>(touchedCells) / static_cast<float>(std::max(width * height, 1));
    }
    bool IsRevealed() const { return isRevealed; }
    /// How high on the card most of the layer is left, from 0 to 1.
    float ThickestHeight() const;

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Build(picture.get()); }
    void Disabled() override;
    void Update() override;

private:
    /// What the player hears and feels while he rubs: seconds between two, and pixels that the finger goes in a frame.
    struct TouchConfig {
        std::string sound;
        float hapticInterval = 0.12f;
        float minVolume = 0, maxVolume = 0, maxPointerMoveDeltaDistanceForVolume = 0;
        float maxVolumeChangeByFrame = 0; // how fast it follows the finger, from 0 to 1
        float minPointerMoveDeltaDistanceForHaptic = 0;
        std::int32_t crumbs = 3; // that fly from a new place
        void Describe(Base::Fields& f);
    };

    void Build(const Engine::Sprite* newPicture);
    std::shared_ptr<Engine::Texture> MakeSilver() const;
    /// So many times as wide as high.
    float Aspect() const;
    /// In shares of the card.
    Base::Vector2 PointOf(const Engine::PointerEvent& event) const;
    void RubTo(Base::Vector2 point);
    bool Stamp(Base::Vector2 point);
    /// What the brush leaves of the layer, so far from its middle: from 0 to 1. In brushes, to each side.
    float LeftAt(Base::Vector2 way) const;
    /// The player hears and feels his finger, the quicker the louder.
    void Feel(float way);
    void FollowFinger(float way);
    void Silence();
    void LetCrumbsFly(Base::Vector2 point) const;

    Engine::Ref<Engine::TextureImage> image;
    Engine::Ref<Engine::ParticleEffect> crumbs; // if there are any
    std::shared_ptr<Engine::Sprite> picture;    // the layer; none: silver
    std::shared_ptr<Engine::Sprite> brush;      // what it leaves its traces with; none: a round one
    TouchConfig touch;
    std::int32_t columns = 0, rows = 0;             // of cells; 0: as many as the form needs,
    std::int32_t gridScale = 2;                     // so many to each side of the brush
    float revealedAt = 0.75f, brushRadius = 0.125f; // of the height
    bool countsWholeBrush = false; // what is more than half gone; else the cells that the finger itself has touched
    bool followsFinger = true;     // else somebody says where it is rubbed
    std::int32_t interpolationMaxCount = 4;    // traces for a quick movement,
    std::int32_t interpolationMinDistance = 8; // which lie at least so far apart, in the card's own units
    float duration = 0.5f;                     // of the end, in seconds

    std::shared_ptr<Engine::Texture> brushPicture;
    std::vector<bool> cells;
    int width = 0, height = 0, touchedCells = 0;
    bool isRevealed = false;
    Engine::Tween dissolving;
    Base::Vector2 last;
    Modules::Sound::SoundHandle heard;
    float loudness = 1, volume = 0; // of the sound, and the share that the finger makes of it
    float rubbed = 0;               // since the last frame, in pixels
    double nextScratch = 0, nextHaptic = 0;
};

} // namespace Dodi
