#pragma once

#include "minigames/framework/ui/RepeatAction.h"
#include "minigames/painting/PaintingController.h"
#include "minigames/painting/pendulum/Brush.h"
#include "minigames/painting/pendulum/Statistics.h"
#include "sdk/pools/PoolManager.h"
#include "sdk/sound/RandomSoundList.h"

#include <array>
#include <list>

namespace QuonMinigames::Pendulum {

using PaintingMinigames::PaintingState, PaintingMinigames::WorkState;

/// Config of the step with balls of paint.
class PrepareGameStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::vector<BlotBrush> brushes;
    /// When the player skips the step: number of balls that are thrown at once, and seconds until the next ones.
    int skipBurstThrowBallCount = 3;
    float skipBurstInterval = 0.1f;
    /// Seconds until the next ball while the finger is held, by the number of balls since it came down.
    Base::Curve repeateThrowBallsCurve;
    /// Seconds in which a ball flies to the canvas. 0 = nothing flies, and each touch makes one blot.
    float paintBallFlyingDuration = 1;
    /// Seconds from the throw until the ball bursts. The rest of the ball stays until its blot is drawn.
    float delayPaintBallComprassingTime = 0.8f;
    /// If nothing flies: seconds from the touch until the effect of the burst, and until the blot.
    float delaySplashFXTime = 0, delayDrawingTime = 0.8f;
    Base::Curve paintBallFlyingCurve = Base::Curve::Linear();
    /// Start of the balls, and the control point of their curve: how far beyond the middle of the flight it lies, and
    /// how far above.
    Base::Vector3 startBallPosition{0, 50, -80};
    float offsetBezierPoint = 1, amplitudeBezier = 1;
    /// Where the balls burst, relative to the touched point.
    Base::Vector3 targetPositionOffset;
    /// Limits for a random rotation, in degrees per second.
    float rotationSpeedMin = 300, rotationSpeedMax = 900;
    /// Sounds, one of which is picked: for a throw, and for a burst that makes a small, a medium or a big blot.
    std::vector<std::string> throwSounds{"minigames/painting/Throw"}, smallBallHit{"minigames/painting/SplatSmall"},
        mediumBallHit{"minigames/painting/Splat"}, bigBallHit{"minigames/painting/SplatBig"};

    PaintingState& AddTo(Engine::SceneObject& object) const override;
    Base::Result<> CheckAfter(Steps) const override {
        return brushes.empty() ? Base::Error{"balls of paint need a brush", ""} : Base::Result<>();
    }
    void Describe(Base::Fields& f) override;
};

/// Step in which the player throws balls of paint at the canvases to make a background.
class PrepareState final : public WorkState {
public:
    std::string StateName() const override { return "background"; }

protected:
    bool BackBeginsAnew() const override { return true; }
    void TakeBack() override { Data().Statistics.pop_back(); }
    void OnEntered() override;
    void OnPlayable() override;
    void UpdateSelf() override;
    void OnPanelEvent(const MainPanelEvent& event) override;
    void Skip() override;
    void OnClose() override;

private:
    struct Ball {
        Engine::Ref<Engine::MeshRenderer> body; // null = nothing flies
        int brush;
        Base::Vector3 target;
        float time = 0; // seconds
        std::function<void()> onDrawn;
        Base::Vector3 axis;
        float rotationSpeed; // degrees per second
        bool hasSplashed = false;
    };
    struct Burst {
        Splash splash;
        Ball ball; // rest of the burst ball
    };
    const PrepareGameStateConfig& Settings() const { return Config<PrepareGameStateConfig>(); }
    /// Whether nothing flies: the paint appears at the touched point.
    bool IsInstant() const { return Settings().paintBallFlyingDuration <= 0; }
    /// Returns the canvases at which balls are thrown.
    std::vector<Canvas*> NotFloorCanvases() const;
    /// Throws a ball in the chosen paint at a point of the screen, if there is a canvas.
    void PrepareThrowBall(Base::Vector2 screenPoint);
    void ThrowBall(int brush, Base::Vector3 target, std::function<void()> onDrawn = {});
    void MoveBalls(float seconds);
    void MoveBall(const Ball& ball, float seconds) const;
    void ReturnToPool(const Ball& ball) const;
    /// Shows how the ball bursts. Its blots are drawn later, from BeginBlots() on.
    void ShowSplash(Ball& ball);
    void BeginBlots(const Ball& ball);
    void ResetState();
    void UpdateTutorial(float seconds);
    /// Whether the button that leads on pulsates: always in the tutorial, otherwise once the targets are reached.
    bool PulsatesApply() const;
    /// Throws balls at points all over one canvas, then calls `onCovered`.
    Engine::Routine CoverCanvas(Canvas* canvas, std::function<void()> onCovered);
    void FinishState();

    std::shared_ptr<IngameStatisticsBlotsCounter> counter;
    Modules::Sound::RandomSoundList throwSounds;
    std::array<Modules::Sound::RandomSoundList, 3> hitSounds; // by the size of the blot
    std::vector<Ball> balls;
    std::list<Burst> bursts;
    BlotTextures blotTextures;
    struct Templates {
        std::shared_ptr<Engine::MeshRenderer> ball;
        std::shared_ptr<Engine::ParticleEffect> splash;
    };
    std::vector<Templates> templates; // by index of the brush
    Modules::General::Pool* pool = nullptr;
    int brushIndex = 0;
    RepeatAction throwing;
    Base::Vector2 touchPoint;
};

class PlaceholderPrepareStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    PaintingState& AddTo(Engine::SceneObject& object) const override;
};

/// Empty step for canvases that need no background. The next step follows at once.
class PlaceholderPrepareState final : public PaintingState {
public:
    std::string StateName() const override { return "background"; }

protected:
    void OnEntered() override;
    void OnWorking() override;
};

} // namespace QuonMinigames::Pendulum
