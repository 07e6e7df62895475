/*
 * Carries out the player's handwork as coroutines: driving a screw, hammering a nail, laying a
 * bead of glue and sewing a seam. Each routine reads touches from the game, animates tool and
 * workpiece, and reports progress through UpdateInsertObject(). They share one touch flag, which
 * TakeTouch() clears, so it matters when a touch is taken or forgotten. Drill(), Bump() and Glue()
 * dereference the current tool at their start, so it must be in place before.
 */
#include "base/Random.h"
#include "engine/time/OwnRoutine.h"
#include "minigames/repair/Along.h"
#include "minigames/repair/GlueCream.h"
#include "minigames/repair/MinigameGameplay.h"
#include "widgets/Effects.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace Minigames::Screws {

namespace {

float Delta() { return Engine::App().clock.Delta(); }

/// Light vibration that is repeated while the player works. Update() must be called in each frame of work.
class RepeatedVibration {
public:
    explicit RepeatedVibration(float interval) : interval(interval) {}
    void Update() {
        time += Delta();
        if (time < interval) return;
        // The time beyond the interval is dropped: with an interval of 0.1 and frames of 0.04, the
        // vibration comes every 0.12.
        time = 0;
        Dodi::MakeVibro("Light");
    }

private:
    const float interval;
    float time = 0;
};

/// Ends a piece of work: lets the device vibrate, shows the progress, and waits before the next one.
Engine::Routine Conclude(MinigameGameplay& game, float delay) {
    Dodi::MakeVibro("Medium");
    // The piece is reported as done first, because Finish() hides the progress only if no work is
    // left.
    game.UpdateInsertObject(1, true);
    game.Finish();
    co_await Engine::Seconds(delay);
}

void PlayOptionalEffect(Engine::SceneObject& point, const std::string& effect) {
    if (!effect.empty()) Dodi::PlayEffect(effect, point);
}

/// Ends the work on a fastener, and closes the crack around it.
Engine::Routine ConcludeFastener(MinigameGameplay& game, Engine::SceneObject& point) {
    PlayOptionalEffect(point, game.GetTask().insertObjectSuccessFx);
    RepairObject::OperatePlane(point, "Crack", 0, game.Settings().crackSettings);
    // This is a plain function, not a coroutine: effect and crack are handled at the call itself,
    // and the rest is left to the routine of Conclude().
    return Conclude(game, game.Settings().operationFinalizationDelay);
}

/// Nail that goes in hit by hit. Further hits crack the wood, until the nail jumps out again.
struct NailInWood {
    MinigameGameplay& game;
    Engine::SceneObject& point;
    const BumpSettings& settings = game.GetTask().bumpSettings;
    InsertObject& nail = *game.CurrentInsertObject;
    int hits = 0, cracks = 0;
    Engine::OwnRoutine movement;

    bool IsIn() const { return hits == settings.bumpCount; }
    /// Moves the nail to where the last hit should bring it, if it is not there yet.
    void Settle() {
        // A slow movement can outlast the swing of the hammer. Setting the depth directly lets the
        // next hit start from an exact step, such as 0.5 after 2 of 4 hits.
        movement.Stop();
        nail.SetDepth(float(hits) / float(settings.bumpCount));
    }

    void Hit() {
        nail.PlayHit();
        if (!IsIn())
            GoIn();
        else if (cracks < settings.bumpCracksCount)
            Crack();
        else
            JumpOut();
    }

private:
    void GoIn() {
        // Move() needs the old count, so it comes before the increment: the second of 4 hits moves
        // the nail from 0.25 to 0.5.
        Move(hits, hits + 1, settings.bumpNailTime);
        ++hits;
        nail.PlaySuccess();
        RepairObject::OperatePlane(point, "Hole", 1, settings.holeSettings);
        game.UpdateInsertObject(float(hits) / float(settings.bumpCount), false);
        game.shaker->Shake(settings.bumpCommon);
        Dodi::MakeVibro("Medium");
        if (!IsIn()) return;
        game.RepairObject->PlayWork(true);
        PlayOptionalEffect(point, game.GetTask().fliedBulkFx); // dust
    }

    /// Called for a hit on a nail that is already in. The first `freeBumpCracksCount` of these hits do no damage.
    void Crack() {
        ++cracks;
        // With bumpCracksCount 4 and freeBumpCracksCount 1, four extra hits give a damage of 0, 1,
        // 2 and 3 out of 3, and the crack opens to 0, 1/3, 2/3 and 1. A fifth makes the nail jump
        // out.
        const int damage = cracks - settings.freeBumpCracksCount;
        const int maxDamage = std::max(settings.bumpCracksCount - settings.freeBumpCracksCount, 1);
        if (damage >= 0)
            RepairObject::OperatePlane(point, "Crack", float(damage) / float(maxDamage), settings.crackSettings);
        if (damage > 0) nail.PlayFailure();
        game.shaker->Shake(damage > 0 ? settings.bumpFailure : settings.bumpCommon);
        Dodi::MakeVibro(damage > 0 ? "Medium" : "Light");
    }

    void JumpOut() {
        Move(hits, 0, settings.bumpReturnTime);
        hits = cracks = 0;
        RepairObject::OperatePlane(point, "Crack", 0, settings.crackSettings);
        RepairObject::OperatePlane(point, "Hole", 0, settings.holeSettings);
        game.UpdateInsertObject(0, false);
        game.RepairObject->PlayWork(false);
        game.shaker->Shake(settings.bumpCommon);
        Dodi::MakeVibro("Light");
    }

    void Move(int from, int to, float seconds) {
        const auto count = float(settings.bumpCount);
        // The lambda keeps `this`, so the struct must stay where it is while a movement runs.
        movement.Start(&nail, [this, from = float(from) / count, to = float(to) / count, seconds] {
            return AnimateAlong(seconds, settings.insertOperationCurve, [&nail = nail, from, to](float progress) {
                nail.SetDepth(Base::Mix(from, to, progress));
            });
        });
    }
};

} // namespace

// Time counts only in frames with a finger down, so the player can let go and continue from the
// same depth. The screw sinks during drillForwardTime; during drillInsertTime it stays at its
// final depth while the repaired object's animation goes on.
Engine::Routine Drill(MinigameGameplay& game, Engine::SceneObject& point) {
    const DrillSettings& settings = game.GetTask().drillSettings;
    RepairObject& repaired = *game.RepairObject;
    InsertObject& screw = *game.CurrentInsertObject;
    Instrument& drill = *game.CurrentInstrument;
    drill.Object().SetParent(&screw.Object(), Engine::Keep::World); // the drill follows the head
    repaired.SetAnimatorProgress(0);
    RepairObject::OperatePlane(point, "Crack", 0, settings.crackSettings);
    RepairObject::OperatePlane(point, "Hole", 0, settings.holeSettings);

    RepeatedVibration vibration(settings.drillVibrationTime);
    const float total = settings.drillForwardTime + settings.drillInsertTime;
    for (float time = 0; time < total;) {
        // The wait comes before the touch is read, so that a frame without a touch gives control
        // back too. Otherwise the `continue` below would loop forever.
        co_await Engine::NextFrame();
        const bool isWorking = game.IsTouched();
        game.SetWorking(isWorking);
        repaired.SetWork(isWorking);
        screw.PlayWork(isWorking);
        if (!isWorking) continue;
        time += Delta();
        // With times of 2 and 1, at 2.4 screwProgress is 1.2 and progress is 0.8. Depth and hole
        // stop at 1, but the curve for the turning is also read beyond it.
        const float screwProgress = time / settings.drillForwardTime, progress = std::min(time / total, 1.0f);
        const float turns = settings.rotationCurve.At(screwProgress);
        screw.SetDepth(settings.drillCurve.At(std::min(screwProgress, 1.0f)));
        screw.Turn(turns);
        drill.Turn(turns);
        RepairObject::OperatePlane(point, "Hole", std::min(screwProgress, 1.0f), settings.holeSettings);
        // The alternate mode spreads the object's animation over the whole time. Otherwise it
        // waits until the screw is in.
        if (repaired.AlternateMode)
            repaired.SetAnimatorProgress(progress);
        else if (screwProgress > 1)
            repaired.SetAnimatorProgress(settings.bulkInsertCurve.At(progress));
        game.UpdateInsertObject(progress, false);
        vibration.Update();
    }

    game.SetWorking(false);
    repaired.SetWork(0);
    repaired.SetAnimatorProgress(1);
    screw.PlayWork(false);
    PlayOptionalEffect(point, game.GetTask().fliedBulkFx); // dust
    RepairObject::EnableShadow(point, false);
    co_await ConcludeFastener(game, point);
}

// Each round is one blow: wait for a touch, swing down, hit, swing back. The work ends after a
// blow that leaves the nail in with no finger on the screen. A player who keeps holding damages
// the wood until the nail jumps out and the count starts again.
Engine::Routine Bump(MinigameGameplay& game, Engine::SceneObject& point) {
    const BumpSettings& settings = game.GetTask().bumpSettings;
    Instrument& hammer = *game.CurrentInstrument;
    hammer.Object().SetParent(&game.CurrentInsertObject->Object(), Engine::Keep::World);

    NailInWood nail{game, point};
    for (;;) {
        co_await Engine::Until([&game] { return game.TakeTouch(); });
        co_await AnimateAlong(settings.bumpInstrumentForwardTime, settings.bumpForwardOperationCurve,
                              [&hammer](float progress) { hammer.Lift(1 - progress); });
        nail.Hit();
        co_await Engine::Seconds(settings.bumpInstrumentStayingTime);
        co_await AnimateAlong(settings.bumpInstrumentBackwardsTime, settings.bumpBackwardsOperationCurve,
                              [&hammer](float progress) { hammer.Lift(progress); });
        nail.Settle();
        if (nail.IsIn() && !game.IsTouched()) break; // while the finger is held, the hammer hits again
        // Taps made during the swing are dropped, so they don't cause another blow afterwards.
        game.ForgetTouch();
        // A nail that has jumped out waits for a new touch.
        if (nail.hits == 0) co_await Engine::While([&game] { return game.IsTouched(); });
    }

    game.shaker->Shake(settings.bumpSuccess);
    co_await ConcludeFastener(game, point);
}

// Each round of the outer loop is one press: the gun comes down, lays glue while the finger stays,
// and goes back. With glueProgressToFinish at 0.9, letting go at 0.5 leads to another round,
// letting go at 0.92 ends the work, and a finger that stays fills the bead up to 1.
Engine::Routine Glue(MinigameGameplay& game, Engine::SceneObject& point) {
    const GlueSettings& settings = game.GetTask().glueSettings;
    Instrument& gun = *game.CurrentInstrument;
    GlueCream& cream = game.LayCream(point);
    gun.ChangeWorkProgress(cream.Filled());
    gun.CreateEffects(settings.glueGunFx, settings.glueGunTrailFx);

    const auto nozzlePosition = [&] { // a little ahead of the glue
        // With an offset of 0.05, a bead filled to 0.4 puts the nozzle at 0.45; near the end it
        // stays at 1.
        return cream.GetInterpolated(std::min(cream.Filled() + settings.spawnPointOffset, 1.0f));
    };
    RepeatedVibration vibration(settings.glueVibrationTime);
    Base::Random random(static_cast<std::uint64_t>(point.Id()));
    // Threads of glue that come loose while the gun moves on.
    Engine::Ref<GlueTail> tail;
    bool isTailAttached = false; // to the gun
    const auto positionAhead = [&](float from, float to) { return cream.Filled() + random.Float(from, to); };
    // Fraction of the seam at which the next thread begins, or the attached one comes loose.
    float nextTailChange = positionAhead(settings.glueTailSpawnMinLength, settings.glueTailSpawnMaxLength);
    const auto dropTail = [&] {
        if (tail) tail->Drop();
        tail = nullptr;
        isTailAttached = false;
        nextTailChange = positionAhead(settings.glueTailSpawnMinLength, settings.glueTailSpawnMaxLength);
    };
    Engine::Ref<GlueTail> gunTail; // thread between the gun and the end of the glue
    while (cream.Filled() < settings.glueProgressToFinish) {
        co_await Engine::Until([&game] { return game.TakeTouch(); });
        // The gun may still be on its way back when a touch comes, so it starts from its present
        // lift: from 0.6 it passes 0.3 halfway, without a jump.
        const float filledBefore = cream.Filled(), lifted = gun.Lifted();
        co_await AnimateAlong(settings.glueInstrumentForwardTime, settings.glueForwardOperationCurve,
                              [&, lifted, from = gun.Object().LocalPosition()](float progress) {
                                  gun.Lift(lifted * (1 - progress));
                                  gun.Object().SetLocalPosition(Base::Mix(from, nozzlePosition(), progress));
                              });
        for (float time = 0; game.IsTouched() && cream.Filled() < 1;) {
            co_await Engine::NextFrame();
            time = std::min(time + Delta(), settings.glueMovementCoefficientTime);
            const float ramp = settings.glueMovementCoefficientCurve.At(time / settings.glueMovementCoefficientTime);
            cream.ChangeFilled(cream.Filled() + Delta() * cream.Speed() * ramp);
            gun.Object().SetLocalPosition(nozzlePosition());
            game.SetWorking(true);
            game.UpdateInsertObject(cream.Filled(), false);
            gun.ChangeWorkProgress(cream.Filled());
            if (cream.Filled() < 1) vibration.Update();
            if (!settings.isRandomGlueTailAvailable || cream.Filled() < nextTailChange) continue;
            if (isTailAttached) {
                dropTail();
            } else {
                tail = GlueTail::Start(random.Pick(gun.glueTailTemplates), cream, gun.Object());
                isTailAttached = true;
                nextTailChange = positionAhead(settings.glueTailMinLength, settings.glueTailMaxLength);
            }
        }
        if (isTailAttached) dropTail();
        game.SetWorking(false);
        const bool isDone = cream.Filled() >= settings.glueProgressToFinish;
        // A tap that has added no glue starts no new thread, and the earlier one stays.
        if (cream.Filled() > filledBefore)
            gunTail = GlueTail::Start(random.Pick(isDone ? gun.glueFastTailTemplates : gun.glueTailTemplates), cream,
                                      gun.Tip());
        // The gun goes back, but only until it is needed again.
        const float duration = settings.glueInstrumentBackwardsTime;
        // A new touch breaks off the retreat unless the bead is done. IsTouchedAnew() only looks,
        // so the touch is still there for TakeTouch() in the next round.
        for (float time = 0; time < duration && (isDone || !game.IsTouchedAnew());) {
            co_await Engine::NextFrame();
            time += Delta();
            gun.Lift(settings.glueBackwardsOperationCurve.At(time < duration ? time / duration : 1));
        }
        gun.PlayTrail(false);
    }
    // A touch during the last retreat must not count for the next piece of work.
    game.ForgetTouch();
    gun.Object().SetParent(&game.RepairObject->InstrumentAnchor(), Engine::Keep::World);
    co_await Conclude(game, settings.operationFinalizationDelay);
    if (gunTail) gunTail->StopFollowing();
}

Engine::Routine Stitch(MinigameGameplay& game) {
    const StitchSettings& settings = game.GetTask().stitchSettings;
    co_await Engine::Until([&game] { return game.IsTouchedAnew(); });
    for (int stitch = 1; stitch <= settings.stitchesSteps; ++stitch) {
        // TakeTouch() is also true while the finger stays down, so holding sews stitch after
        // stitch. It is called before the test for a double press, so a refused tap isn't kept for
        // later.
        co_await Engine::Until([&game] { return game.TakeTouch() && !game.IsDoublePress(); });
        game.UpdateInsertObject(float(stitch) / float(settings.stitchesSteps), false);
        game.PlaySound(settings.instrumentSound);
        game.RepairObject->PlayAnimation();
        co_await Engine::While([&game] { return game.RepairObject->IsBusy(); });
        Dodi::MakeVibro("Light");
        game.ForgetTouch();
    }
    game.UpdateInsertObject(1, true);
    game.Finish();
    // The routine doesn't wait for this delay: it ends here, and the vibration follows on its own.
    Engine::CallAfter(settings.stitchesFinalDelay, game, [] { Dodi::MakeVibro("Medium"); });
}

} // namespace Minigames::Screws
