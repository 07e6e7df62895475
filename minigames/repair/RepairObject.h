#pragma once

#include "base/Curve.h"
#include "engine/drawing/Mesh.h"
#include "engine/motion/Animations.h"
#include "engine/sound/Haptics.h"
#include "minigames/repair/RepairObjectEffect.h"

#include <optional>

namespace Minigames::Screws {

class MinigameGameplay;
struct PlaneSettings;

/// A crack or a hole in a surface. An amount says how much of it is there.
class RepairObjectPlane final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Goes there evenly from what is seen now. The settings belong to the task.
    void Operate(float amount, const PlaneSettings& settings);

protected:
    void Created() override;
    void Update() override;

private:
    const PlaneSettings* planeSettings = nullptr; // of the change that goes on; none: it is over
    float currentAmount = 0, initialAmount = 0, nextAmount = 0, currentTime = 0;
};

/// What is repaired. It knows how its parts come together, step by step: for each step there is a clip in which the
/// next part arrives, and one that follows the player's work. Clips tell what happens in them by calling its actions.
class RepairObject final : public Engine::Component {
public:
    void Init(MinigameGameplay& game);

    /// The next part arrives.
    void PlayAnimation();
    /// The thing gets its final form, also if it has skipped steps.
    void PlayFinish();
    bool IsPlaying() const { return speed != 0 || (finalObject && finalObject->IsPlaying()); }
    /// Nobody can work on it: it moves, and has not said that the rest of its movement is no matter.
    bool IsBusy() const { return (IsPlaying() || phase->isLanding) && !phase->hasEnded; }
    /// All work on it is done.
    void OnFinalizeOperation();
    /// Who skips sees, hears and feels no more of what goes on now.
    void BreakOff();
    /// There are steps that it has not shown.
    bool HasMoreSteps() const { return forwardIndex < steps.size(); }
    /// It is time for what goes into the part.
    bool HasFlyStarted() const { return phase->hasFlyStarted || !IsPlaying(); }

    /// It follows the whole work of the drill, not only its end.
    bool AlternateMode = false;
    /// How far the work on this step has come.
    void SetAnimatorProgress(float share);
    /// The same, in its own time; backwards when the work was in vain.
    void PlayWork(bool forwards);
    /// 1 while somebody works, 0 otherwise. It follows.
    void SetWork(float value) { work = value; }

    /// The log says which one is missing.
    Engine::SceneObject* FindPoint(const std::string& id) const;
    /// "Crack" or "Hole" of a point; nothing happens where there is none.
    static void OperatePlane(const Engine::SceneObject& point, const char* plane, float amount,
                             const PlaneSettings& settings);
    /// The same with the "Shadow" of what stands there.
    static void EnableShadow(const Engine::SceneObject& point, bool value);
    /// Where tools wait.
    Engine::SceneObject& InstrumentAnchor() const { return *instrumentAnchor; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Disabled() override { Vibrate({}); }

private:
    /// `work` follows the player's progress.
    struct Step {
        std::shared_ptr<const Engine::Clip> appear, work;
        void Describe(Base::Fields& f) { FIELDS(f, appear, work); }
    };
    void Play(const std::shared_ptr<const Engine::Clip>& clip, float newSpeed);
    void FollowWork();
    void RunOut();
    void Vibrate(std::optional<Engine::Haptic> kind);

    // --- what clips call

    /// The tool and what goes into the part may come; and what does is about to land.
    void FlyStarted();
    void FlyPreEnded();
    /// The player may go on, although it still moves.
    void PhaseEnded() { phase->hasEnded = true; }
    /// Parts have landed: one of the `fliedBulkDatas` of the task.
    void BulkFlied(std::string eventId);
    /// The nails of one of its `finilizedDatas` are put in by themselves.
    void Finished(std::string eventId);
    void HoleCreated(std::string pointId);
    void PointStitched(std::string pointId);
    /// The glue there is wiped off.
    void DiscFlied(std::string pointId);
    /// The `finalObject` begins to move; and all is done, and the `lampFinalFx` of the task's glue shines.
    void Changing();
    void Ended();
    /// What the player is told.
    void TutorialStarted(std::string text);
    void PlaySound(std::string sound);
    void PlayEffect(std::string name);
    /// How each kind feels stands in `configs/vibrations/Named.json`.
    void PlayVibro(std::string kind);
    void StartPermanentVibro(std::string kind);
    void StopPermanentVibro() { Vibrate({}); }

    std::vector<Step> steps;
    /// Shows the whole thing, also to who has skipped the work.
    std::shared_ptr<const Engine::Clip> final;
    Engine::Ref<Engine::SceneObject> instrumentAnchor;
    /// What it becomes in the end moves by itself, as its clip "final" says.
    Engine::Ref<Engine::ClipPlayer> finalObject;
    /// Goes on again and again while somebody works on it; it may come and go smoothly, in shares of a second.
    std::shared_ptr<const Engine::Clip> workClip;
    bool smoothWorkSet = false;
    float lerpWorkSpeed = 12;

    MinigameGameplay* gameplay = nullptr;
    std::size_t forwardIndex = 0;
    std::optional<Engine::BoundClip> playing, working;
    /// What a clip has said about its step.
    struct Phase {
        bool hasFlyStarted = false, isLanding = false, hasEnded = false;
    };
    std::shared_ptr<Phase> phase = std::make_shared<Phase>();
    /// Nobody waits for the rest of these movements, which are seen beside the next one.
    struct Leaving {
        Engine::BoundClip playing;
        float time;
        std::shared_ptr<Phase> phase;
    };
    std::vector<Leaving> leaving;
    float time = 0, speed = 0, work = 0, workValue = 0, workTime = 0;
    IRepairObjectEffect* repairObjectEffect = nullptr; // belongs to it; there may be none
    std::optional<Engine::Haptic> felt;                // until a clip stops it
};

} // namespace Minigames::Screws
