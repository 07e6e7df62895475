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

/// Repeated light vibration while something goes on.
class Ticks {
public:
    explicit Ticks(float gap) : gap(gap) {}
    void Go() {
        time += Delta();
        if (time < gap) return;
        time = 0;
        Dodi::MakeVibro("Light");
    }

private:
    const float gap;
    float time = 0;
};

/// Ends a piece of work: lets the device vibrate, shows the progress, and waits before the next one.
Engine::Routine Conclude(MinigameGameplay& game, float delay) {
    Dodi::MakeVibro("Medium");
    game.UpdateInsertObject(1, true);
    game.Finish();
    co_await Engine::Seconds(delay);
}

void ShowAt(Engine::SceneObject& point, const std::string& effect) {
    if (!effect.empty()) Dodi::PlayEffect(effect, point);
}

/// Ends the work on a fastener, and closes the crack around it.
Engine::Routine ConcludeFastener(MinigameGameplay& game, Engine::SceneObject& point) {
    ShowAt(point, game.GetTask().insertObjectSuccessFx);
    RepairObject::OperatePlane(point, "Crack", 0, game.Settings().crackSettings);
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
        Move(hits, hits + 1, settings.bumpNailTime);
        ++hits;
        nail.PlaySuccess();
        RepairObject::OperatePlane(point, "Hole", 1, settings.holeSettings);
        game.UpdateInsertObject(float(hits) / float(settings.bumpCount), false);
        game.shaker->Shake(settings.bumpCommon);
        Dodi::MakeVibro("Medium");
        if (!IsIn()) return;
        game.RepairObject->PlayWork(true);
        ShowAt(point, game.GetTask().fliedBulkFx); // dust
    }

    /// Called for a hit on a nail that is already in. The first `freeBumpCracksCount` of these hits do no damage.
    void Crack() {
        ++cracks;
        const int harm = cracks - settings.freeBumpCracksCount;
        const int most = std::max(settings.bumpCracksCount - settings.freeBumpCracksCount, 1);
        if (harm >= 0) RepairObject::OperatePlane(point, "Crack", float(harm) / float(most), settings.crackSettings);
        if (harm > 0) nail.PlayFailure();
        game.shaker->Shake(harm > 0 ? settings.bumpFailure : settings.bumpCommon);
        Dodi::MakeVibro(harm > 0 ? "Medium" : "Light");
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
        movement.Start(&nail, [this, from = float(from) / count, to = float(to) / count, seconds] {
            return Along(seconds, settings.insertOperationCurve,
                         [&nail = nail, from, to](float share) { nail.SetDepth(Base::Mix(from, to, share)); });
        });
    }
};

} // namespace

Engine::Routine Drill(MinigameGameplay& game, Engine::SceneObject& point) {
    const DrillSettings& settings = game.GetTask().drillSettings;
    RepairObject& thing = *game.RepairObject;
    InsertObject& screw = *game.CurrentInsertObject;
    Instrument& drill = *game.CurrentInstrument;
    drill.Object().SetParent(&screw.Object(), Engine::Keep::World); // the drill follows the head
    thing.SetAnimatorProgress(0);
    RepairObject::OperatePlane(point, "Crack", 0, settings.crackSettings);
    RepairObject::OperatePlane(point, "Hole", 0, settings.holeSettings);

    Ticks ticks(settings.drillVibrationTime);
    const float total = settings.drillForwardTime + settings.drillInsertTime;
    for (float time = 0; time < total;) {
        co_await Engine::NextFrame();
        const bool works = game.IsTouched();
        game.SetWorking(works);
        thing.SetWork(works);
        screw.PlayWork(works);
        if (!works) continue;
        time += Delta();
        const float way = time / settings.drillForwardTime, progress = std::min(time / total, 1.0f);
        const float turns = settings.rotationCurve.At(way);
        screw.SetDepth(settings.drillCurve.At(std::min(way, 1.0f)));
        screw.Turn(turns);
        drill.Turn(turns);
        RepairObject::OperatePlane(point, "Hole", std::min(way, 1.0f), settings.holeSettings);
        if (thing.AlternateMode)
            thing.SetAnimatorProgress(progress);
        else if (way > 1)
            thing.SetAnimatorProgress(settings.bulkInsertCurve.At(progress));
        game.UpdateInsertObject(progress, false);
        ticks.Go();
    }

    game.SetWorking(false);
    thing.SetWork(0);
    thing.SetAnimatorProgress(1);
    screw.PlayWork(false);
    ShowAt(point, game.GetTask().fliedBulkFx); // dust
    RepairObject::EnableShadow(point, false);
    co_await ConcludeFastener(game, point);
}

Engine::Routine Bump(MinigameGameplay& game, Engine::SceneObject& point) {
    const BumpSettings& settings = game.GetTask().bumpSettings;
    Instrument& hammer = *game.CurrentInstrument;
    hammer.Object().SetParent(&game.CurrentInsertObject->Object(), Engine::Keep::World);

    NailInWood nail{game, point};
    for (;;) {
        co_await Engine::Until([&game] { return game.TakeTouch(); });
        co_await Along(settings.bumpInstrumentForwardTime, settings.bumpForwardOperationCurve,
                       [&hammer](float share) { hammer.Lift(1 - share); });
        nail.Hit();
        co_await Engine::Seconds(settings.bumpInstrumentStayingTime);
        co_await Along(settings.bumpInstrumentBackwardsTime, settings.bumpBackwardsOperationCurve,
                       [&hammer](float share) { hammer.Lift(share); });
        nail.Settle();
        if (nail.IsIn() && !game.IsTouched()) break; // while the finger is held, the hammer hits again
        game.ForgetTouch();
        // A nail that has jumped out waits for a new touch.
        if (nail.hits == 0) co_await Engine::While([&game] { return game.IsTouched(); });
    }

    game.shaker->Shake(settings.bumpSuccess);
    co_await ConcludeFastener(game, point);
}

Engine::Routine Glue(MinigameGameplay& game, Engine::SceneObject& point) {
    const GlueSettings& settings = game.GetTask().glueSettings;
    Instrument& gun = *game.CurrentInstrument;
    GlueCream& cream = game.LayCream(point);
    gun.ChangeWorkProgress(cream.Filled());
    gun.BringEffects(settings.glueGunFx, settings.glueGunTrailFx);

    const auto workPlace = [&] { // a little ahead of the glue
        return cream.GetInterpolated(std::min(cream.Filled() + settings.spawnPointOffset, 1.0f));
    };
    Ticks ticks(settings.glueVibrationTime);
    Base::Random random(static_cast<std::uint64_t>(point.Id()));
    // Threads of glue that come loose while the gun moves on.
    Engine::Ref<GlueTail> tail;
    const auto distance = [&](float from, float to) { return cream.Filled() + random.Real(from, to); };
    float nextTail = distance(settings.glueTailSpawnMinLength, settings.glueTailSpawnMaxLength);
    const auto dropTail = [&] {
        if (tail) tail->Drop();
        tail = nullptr;
        nextTail = distance(settings.glueTailSpawnMinLength, settings.glueTailSpawnMaxLength);
    };
    bool isTailDrawn = false;
    Engine::Ref<GlueTail> onGun; // thread from the end of the seam
    while (cream.Filled() < settings.glueProgressToFinish) {
        co_await Engine::Until([&game] { return game.TakeTouch(); });
        const float filledBefore = cream.Filled(), lifted = gun.Lifted();
        co_await Along(settings.glueInstrumentForwardTime, settings.glueForwardOperationCurve,
                       [&, lifted, from = gun.Object().LocalPosition()](float share) {
                           gun.Lift(lifted * (1 - share));
                           gun.Object().SetLocalPosition(Base::Mix(from, workPlace(), share));
                       });
        for (float time = 0; game.IsTouched() && cream.Filled() < 1;) {
            co_await Engine::NextFrame();
            time = std::min(time + Delta(), settings.glueMovementCoefficientTime);
            const float ramp = settings.glueMovementCoefficientCurve.At(time / settings.glueMovementCoefficientTime);
            cream.ChangeFilled(cream.Filled() + Delta() * cream.Speed() * ramp);
            gun.Object().SetLocalPosition(workPlace());
            game.SetWorking(true);
            game.UpdateInsertObject(cream.Filled(), false);
            gun.ChangeWorkProgress(cream.Filled());
            if (cream.Filled() < 1) ticks.Go();
            if (!settings.isRandomGlueTailAvailable || cream.Filled() < nextTail) continue;
            if (std::exchange(isTailDrawn, !isTailDrawn)) {
                dropTail();
            } else {
                tail = GlueTail::Start(random.Pick(gun.glueTailTemplates), cream, gun.Object());
                nextTail = distance(settings.glueTailMinLength, settings.glueTailMaxLength);
            }
        }
        if (std::exchange(isTailDrawn, false)) dropTail();
        game.SetWorking(false);
        const bool isDone = cream.Filled() >= settings.glueProgressToFinish;
        if (cream.Filled() > filledBefore)
            onGun = GlueTail::Start(random.Pick(isDone ? gun.glueFastTailTemplates : gun.glueTailTemplates), cream,
                                    gun.Tip());
        // The gun goes back, but only until it is needed again.
        const float way = settings.glueInstrumentBackwardsTime;
        for (float time = 0; time < way && (isDone || !game.IsTouchedAnew());) {
            co_await Engine::NextFrame();
            time += Delta();
            gun.Lift(settings.glueBackwardsOperationCurve.At(time < way ? time / way : 1));
        }
        gun.PlayTrail(false);
    }
    game.ForgetTouch();
    gun.Object().SetParent(&game.RepairObject->InstrumentAnchor(), Engine::Keep::World);
    co_await Conclude(game, settings.operationFinalizationDelay);
    if (onGun) onGun->StopFollowing();
}

Engine::Routine Stitch(MinigameGameplay& game) {
    const StitchSettings& settings = game.GetTask().stitchSettings;
    co_await Engine::Until([&game] { return game.IsTouchedAnew(); });
    for (int made = 1; made <= settings.stitchesSteps; ++made) {
        co_await Engine::Until([&game] { return game.TakeTouch() && !game.IsDoublePress(); });
        game.UpdateInsertObject(float(made) / float(settings.stitchesSteps), false);
        game.PlaySound(settings.instrumentSound);
        game.RepairObject->PlayAnimation();
        co_await Engine::While([&game] { return game.RepairObject->IsBusy(); });
        Dodi::MakeVibro("Light");
        game.ForgetTouch();
    }
    game.UpdateInsertObject(1, true);
    game.Finish();
    Engine::CallAfter(settings.stitchesFinalDelay, game, [] { Dodi::MakeVibro("Medium"); });
}

} // namespace Minigames::Screws
