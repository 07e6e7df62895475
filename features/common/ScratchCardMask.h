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

/// Layer that the player rubs off with a finger. Progress is counted in cells; when enough are gone, the rest fades
/// out. The layer is restored each time the component is enabled.
class ScratchCardMask final : public Engine::Component, public Engine::DragHandler {
public:
    Base::Signal<float /*progress*/, bool /*isRevealed*/> RevealProgressChanged;
    /// Raised while the player rubs, with the screen position of the finger.
    Base::Signal<Base::Vector2> Rubbed;

    void Restore() { Restore(picture.get()); }
    /// Restores the layer as a copy of `newPicture`; null = a silver one.
    void Restore(const Engine::Sprite* newPicture);
    /// Removes the layer around a point, without raising signals. The point is given in fractions of the card's size.
    void Wipe(Base::Vector2 point) { Stamp(point); }
    /// Rubs from the last point to `worldPoint`, for an object that wipes instead of the finger. A new stroke rubs only
    /// at that point.
    void RubTo(Base::Vector3 worldPoint, bool isNewStroke);
    /// Sets the progress at which the rest of the layer fades out, from 0 to 1.
    void SetRevealThreshold(float progress) { revealedAt = progress; }
    /// Sets the radius of the brush, as a fraction of the card's height.
    void SetBrushRadius(float radius) { brushRadius = radius; }
    /// Fades out what is left of the layer.
    void Reveal();
    float RevealProgress() const {
        return static_cast<float>(touchedCells) / static_cast<float>(std::max(width * height, 1));
    }
    bool IsRevealed() const { return isRevealed; }
    /// Returns the height, from 0 to 1, at which most of the layer is left.
    float ThickestHeight() const;

    void OnBeginDrag(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Build(picture.get()); }
    void Disabled() override;
    void Update() override;

private:
    /// Sound, haptics and particles while the player rubs. Intervals are in seconds, distances in pixels per frame.
    struct TouchConfig {
        std::string sound;
        float hapticInterval = 0.12f;
        float minVolume = 0, maxVolume = 0, maxPointerMoveDeltaDistanceForVolume = 0;
        float maxVolumeChangeByFrame = 0; // how fast it follows the finger, from 0 to 1
        float minPointerMoveDeltaDistanceForHaptic = 0;
        std::int32_t crumbs = 3; // number of particles when new cells are touched
        void Describe(Base::Fields& f);
    };

    void Build(const Engine::Sprite* newPicture);
    std::shared_ptr<Engine::Texture> MakeSilver() const;
    /// Width divided by height.
    float Aspect() const;
    /// Converts to fractions of the card's size.
    Base::Vector2 FractionOf(Base::Vector2 local) const;
    Base::Vector2 PointOf(const Engine::PointerEvent& event) const;
    void RubTo(Base::Vector2 point);
    bool Stamp(Base::Vector2 point);
    /// Returns the fraction of the layer that the brush leaves at a point. `offset`: from the middle of the brush, in
    /// radii.
    float RemainingAt(Base::Vector2 offset) const;
    /// Plays haptics and sound; the faster the finger, the louder.
    void PlayTouchFeedback(float distance);
    void UpdateVolume(float distance);
    void Silence();
    void EmitCrumbs(Base::Vector2 point) const;

    Engine::Ref<Engine::TextureImage> image;
    Engine::Ref<Engine::ParticleEffect> crumbs; // may be missing
    std::shared_ptr<Engine::Sprite> picture;    // of the layer; null = silver
    std::shared_ptr<Engine::Sprite> brush;      // shape of the brush; null = round
    TouchConfig touch;
    std::int32_t columns = 0, rows = 0;     // number of cells; 0 = follows from gridScale
    std::int32_t gridScale = 2;             // cells per diameter of the brush
    float revealedAt = 0.75f;               // fraction of touched cells at which the rest fades out
    float brushRadius = 0.125f;             // fraction of the card's height
    bool countsWholeBrush = false;          // true: all cells under the brush count; false: only the one in its middle
    bool followsFinger = true;              // false: only Wipe() and RubTo() remove the layer
    std::int32_t interpolationMaxCount = 4; // most imprints of the brush per movement
    std::int32_t interpolationMinDistance = 8; // between two imprints, in the card's units
    float duration = 0.5f;                     // of the final fade, in seconds

    std::shared_ptr<Engine::Texture> brushTexture;
    std::vector<bool> cells;   // row by row; true = touched
    int width = 0, height = 0; // number of cells
    int touchedCells = 0;
    bool isRevealed = false;
    Engine::Tween dissolving;
    Base::Vector2 lastPoint;
    Modules::Sound::SoundHandle rubSound;
    float soundVolume = 1, volumeFactor = 0; // volumeFactor: by the speed of the finger
    float rubbedDistance = 0;                // pixels since the last frame
    double nextScratch = 0, nextHaptic = 0;  // earliest times of the next sound and vibration, by the clock
};

} // namespace Dodi
