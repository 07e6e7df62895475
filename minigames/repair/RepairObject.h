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

/// Crack or hole in a surface. The amount, from 0 to 1, says how much of it is there.
class RepairObjectPlane final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Changes the amount evenly, from its current value. `settings` must outlive the change.
    void Operate(float amount, const PlaneSettings& settings);

protected:
    void Created() override;
    void Update() override;

private:
    const PlaneSettings* planeSettings = nullptr; // null = no change is running
    float currentAmount = 0, initialAmount = 0, nextAmount = 0, currentTime = 0;
};

/// Object that is repaired. Each step has a clip in which the next part arrives, and one that follows the player's
/// work. Clips call the actions of this class when something happens in them.
class RepairObject final : public Engine::Component {
public:
    void Init(MinigameGameplay& game);

    /// Plays the clip in which the next part arrives.
    void PlayAnimation();
    /// Plays the clip that gives the object its final form, also if steps were skipped.
    void PlayFinish();
    bool IsPlaying() const { return speed != 0 || (finalObject && finalObject->IsPlaying()); }
    /// Whether the player has to wait: a clip is running, and has not called PhaseEnded() yet.
    bool IsBusy() const { return (IsPlaying() || phase->isLanding) && !phase->hasEnded; }
    /// Called when all work is done.
    void OnFinalizeOperation();
    /// Ends the running clips and their vibration at once, as the player has skipped the work.
    void BreakOff();
    /// Whether there are steps whose parts have not arrived yet.
    bool HasMoreSteps() const { return forwardIndex < steps.size(); }
    /// Whether the fastener for the new part can appear.
    bool HasFlyStarted() const { return phase->hasFlyStarted || !IsPlaying(); }

    /// Whether the clip for the work follows the drill from the beginning, not only when the screw pulls the parts
    /// together.
    bool AlternateMode = false;
    /// Shows the clip for the work on this step at this progress, from 0 to 1.
    void SetAnimatorProgress(float progress);
    /// Plays the clip for the work on this step at its normal speed; backwards if the work was in vain.
    void PlayWork(bool forwards);
    /// 1 while the player works, 0 otherwise. Effects and `workClip` follow.
    void SetWork(float value) { targetWork = value; }

    /// Returns null, and logs an error, if there is no such point.
    Engine::SceneObject* FindPoint(const std::string& id) const;
    /// Changes the "Crack" or the "Hole" of a point. Does nothing if the point has none.
    static void OperatePlane(const Engine::SceneObject& point, const char* planeName, float amount,
                             const PlaneSettings& settings);
    /// Shows or hides the "Shadow" of a point, if it has one.
    static void EnableShadow(const Engine::SceneObject& point, bool value);
    /// Returns the place where tools wait.
    Engine::SceneObject& InstrumentAnchor() const { return *instrumentAnchor; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Disabled() override { SetEndlessVibration({}); }

private:
    /// `appear` lets the next part arrive, `work` follows the player's progress.
    struct Step {
        std::shared_ptr<const Engine::Clip> appear, work;
        void Describe(Base::Fields& f) { FIELDS(f, appear, work); }
    };
    void Play(const std::shared_ptr<const Engine::Clip>& clip, float newSpeed);
    void UpdateWorkClip();
    void UpdateOutgoingClips();
    void SetEndlessVibration(std::optional<Engine::Haptic> kind);

    // --- actions that clips call

    /// FlyStarted: the tool and the fastener can appear. FlyPreEnded: the part is about to land.
    void FlyStarted();
    void FlyPreEnded();
    /// The player can go on, although the object is still moving.
    void PhaseEnded() { phase->hasEnded = true; }
    /// Parts have landed. `eventId` names one of the task's `fliedBulkDatas`.
    void BulkFlied(std::string eventId);
    /// The nails of one of the task's `finilizedDatas` go in without the player.
    void Finished(std::string eventId);
    /// Despite its name, closes the "Hole" of this point.
    void HoleCreated(std::string pointId);
    void PointStitched(std::string pointId);
    /// The glue is wiped off, with an effect at this point.
    void DiscFlied(std::string pointId);
    /// Changing: `finalObject` begins to move. Ended: everything is done, and the effect `lampFinalFx` of the task
    /// appears.
    void Changing();
    void Ended();
    /// Shows a tutorial hint with this text.
    void TutorialStarted(std::string text);
    void PlaySound(std::string sound);
    void PlayEffect(std::string name);
    /// The kinds of vibration are in `configs/vibrations/Named.json`.
    void PlayVibro(std::string kind);
    void StartPermanentVibro(std::string kind);
    void StopPermanentVibro() { SetEndlessVibration({}); }

    std::vector<Step> steps;
    /// Shows the final form of the object, also if the player has skipped the work.
    std::shared_ptr<const Engine::Clip> final;
    Engine::Ref<Engine::SceneObject> instrumentAnchor;
    /// Final object, which has a clip "final" of its own. Can be null.
    Engine::Ref<Engine::ClipPlayer> finalObject;
    /// Clip that is repeated while the player works. With `smoothWorkSet` it begins and ends gradually, by
    /// `lerpWorkSpeed` per second.
    std::shared_ptr<const Engine::Clip> workClip;
    bool smoothWorkSet = false;
    float lerpWorkSpeed = 12;

    MinigameGameplay* gameplay = nullptr;
    std::size_t forwardIndex = 0;                      // number of steps whose parts have arrived, or are arriving
    std::optional<Engine::BoundClip> playing, working; // the clip of a step or the final one, and `workClip`
    /// What a clip has reported about its step.
    struct Phase {
        bool hasFlyStarted = false, isLanding = false, hasEnded = false;
    };
    std::shared_ptr<Phase> phase = std::make_shared<Phase>();
    /// Clip whose rest is played while the next one runs. Nothing waits for it.
    struct OutgoingClip {
        Engine::BoundClip playing;
        float time;
        std::shared_ptr<Phase> phase;
    };
    std::vector<OutgoingClip> outgoingClips;
    /// Position in the clip `playing` in seconds, and its speed: -1 = backwards, 0 = it stands still.
    float time = 0, speed = 0;
    /// How much the player works, and the value that is shown, from 0 to 1; position in `workClip` in seconds.
    float targetWork = 0, workValue = 0, workTime = 0;
    IRepairObjectEffect* repairObjectEffect = nullptr; // below this object; can be null
    std::optional<Engine::Haptic> endlessVibration;    // until a clip stops it; empty = none
};

} // namespace Minigames::Screws
