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

class PrepareGameStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::vector<BlotBrush> brushes;
    /// When the player leaves it to the game: so many at once, and so many seconds until the next ones.
    int skipBurstThrowBallCount = 3;
    float skipBurstInterval = 0.1f;
    /// Until the next ball, by how many the finger has thrown since it came down.
    Base::Curve repeateThrowBallsCurve;
    /// Of their way to the canvas; 0: the paint is there at once, and once for each touch.
    float paintBallFlyingDuration = 1;
    /// When they burst, in seconds from the throw. What is left of them stays until the blot is there.
    float delayPaintBallComprassingTime = 0.8f;
    /// The same two moments when nothing flies.
    float delaySplashFXTime = 0, delayDrawingTime = 0.8f;
    Base::Curve paintBallFlyingCurve = Base::Curve::Linear();
    /// The way of the balls: from where, and how far their curve is drawn out of the middle of it: onwards, and up as
    /// somebody sees it who looks that way.
    Base::Vector3 startBallPosition{0, 50, -80};
    float offsetBezierPoint = 1, amplitudeBezier = 1;
    /// Where they burst, from the point that was touched.
    Base::Vector3 targetPositionOffset;
    /// How fast they turn, in degrees a second.
    float rotationSpeedMin = 300, rotationSpeedMax = 900;
    /// One of them is heard when a ball is thrown, and when one bursts that leaves a small, a medium or a big blot.
    std::vector<std::string> throwSounds{"minigames/painting/Throw"}, smallBallHit{"minigames/painting/SplatSmall"},
        mediumBallHit{"minigames/painting/Splat"}, bigBallHit{"minigames/painting/SplatBig"};

    PaintingState& AddTo(Engine::SceneObject& place) const override;
    Base::Result<> CheckAfter(Steps) const override {
        return brushes.empty() ? Base::Error{"balls of paint need a brush", ""} : Base::Result<>();
    }
    void Describe(Base::Fields& f) override;
};

/// The player throws balls of paint at the canvases, for a background.
class PrepareState final : public WorkState {
public:
    std::string StateName() const override { return "background"; }

protected:
    bool BeginsAnew() const override { return true; }
    void TakeBack() override { Data().Statistics.pop_back(); }
    void OnEntered() override;
    void OnPlayable() override;
    void UpdateSelf() override;
    void OnPlayed(const MainPanelEvent& event) override;
    void Skip() override;
    void OnClose() override;

private:
    struct Ball {
        Engine::Ref<Engine::MeshRenderer> body; // none: there is nothing to fly
        int brush;
        Base::Vector3 target;
        float time = 0; // seconds
        std::function<void()> onDrawn;
        Base::Vector3 axis;
        float turning; // degrees a second
        bool hasSplashed = false;
    };
    struct Burst {
        Splash splash;
        Ball ball; // what is left of it
    };
    const PrepareGameStateConfig& Settings() const { return Config<PrepareGameStateConfig>(); }
    /// Nothing flies: the paint is where the finger is.
    bool IsInstant() const { return Settings().paintBallFlyingDuration <= 0; }
    /// What balls are thrown at.
    std::vector<Canvas*> NotFloorCanvases() const;
    void PrepareThrowBall(Base::Vector2 screenPoint);
    void ThrowBall(int brush, Base::Vector3 target, std::function<void()> onDrawn = {});
    void Fly(float seconds);
    void MoveBall(const Ball& ball, float seconds) const;
    void TakeAway(const Ball& ball) const;
    /// First it bursts, then its paint is there.
    void SplashFrom(Ball& ball);
    void Land(const Ball& ball);
    void ResetState();
    void Teach(float seconds);
    /// Whether the button that goes on calls for the player.
    bool IsEnoughThrown() const;
    /// Throws at points all over one canvas.
    Engine::Routine CoverCanvas(Canvas* canvas, std::function<void()> onCovered);
    void FinishState();

    std::shared_ptr<IngameStatisticsBlotsCounter> counter;
    Modules::Sound::RandomSoundList throwSounds;
    std::array<Modules::Sound::RandomSoundList, 3> hitSounds; // by the size of the blot
    std::vector<Ball> balls;
    std::list<Burst> bursts;
    BlotPictures pictures;
    struct Templates {
        std::shared_ptr<Engine::MeshRenderer> ball;
        std::shared_ptr<Engine::ParticleEffect> splash;
    };
    std::vector<Templates> templates; // by brush
    Modules::General::Pool* pool = nullptr;
    int brushIndex = 0;
    RepeatAction throwing;
    Base::Vector2 finger;
};

class PlaceholderPrepareStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    PaintingState& AddTo(Engine::SceneObject& place) const override;
};

/// For canvases that need no background: nothing happens, and the next step comes.
class PlaceholderPrepareState final : public PaintingState {
public:
    std::string StateName() const override { return "background"; }

protected:
    void OnEntered() override;
    void OnWorking() override;
};

} // namespace QuonMinigames::Pendulum
