#pragma once

#include "engine/time/OwnRoutine.h"
#include "minigames/framework/Minigame.h"
#include "minigames/repair/CameraShaker.h"
#include "minigames/repair/GlueCream.h"
#include "minigames/repair/InsertObject.h"
#include "minigames/repair/Instrument.h"
#include "minigames/repair/Location.h"
#include "minigames/repair/ProgressPoints.h"
#include "minigames/repair/RepairObject.h"
#include "minigames/repair/ScrewsTutorial.h"
#include "minigames/repair/Task.h"

namespace Minigames::Screws {

/// Repairs a thing: walks through the steps of its task, each of which goes on until it is done. The player works with
/// one finger anywhere on the screen.
class MinigameGameplay final : public QuonMinigames::MinigameController {
public:
    const Task& GetTask() const { return static_cast<const Task&>(GetMinigame().Environment()); }
    /// Of the present kind of work.
    const OperationSettings& Settings() const { return *settings; }

    // --- what is on the bench

    Engine::Ref<Minigames::Screws::RepairObject> RepairObject;
    Engine::Ref<Instrument> CurrentInstrument;
    Engine::Ref<InsertObject> CurrentInsertObject;
    /// What comes along with the tool, such as the glue.
    Engine::Ref<AdditionalObject> CurrentAdditionalObject;
    /// The beads of one thing take turns.
    int glueCreamIndex = 0;
    /// Takes the bead from there, with the tool in it, and lays it on the point.
    GlueCream& LayCream(Engine::SceneObject& point) const;
    Engine::Ref<CameraShaker> shaker;
    /// A fastener that needs nobody's work.
    void InsertByItself(Engine::SceneObject& point) { InsertByItself(point, Settings()); }

    // --- for whoever works

    /// A finger is down.
    bool IsTouched() const { return isTouched; }
    /// There was a touch since the last time this was asked, however short.
    bool TakeTouch() { return std::exchange(wasTouched, false) || isTouched; }
    /// The finger went down since then; one that lay there already does not count.
    bool IsTouchedAnew() const { return wasTouched; }
    /// It came soon after the one before, and near it.
    bool IsDoublePress() const { return isDoublePress; }
    /// One that came while nobody could heed it.
    void ForgetTouch() { wasTouched = false; }
    /// It ends with the repair at the latest.
    void PlaySound(std::string_view sound);
    /// The tool runs: heard, felt and seen.
    void SetWorking(bool value);
    /// How far the work in hand is, and whether it is done.
    void UpdateInsertObject(float amount, bool isRemoved);
    /// Takes away what shows the progress, and the way to skip the work, when there is none left.
    void Finish();
    ScrewsTutorial Tutorial{*this};

    void OnEntered() override;
    void MinigameStart() override;
    void OnClosing() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const QuonMinigames::MainPanelEvent& event) override;
    bool IsCraft() const override { return false; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override {
        if (state == StateID::Game) Tutorial.Update();
    }

private:
    enum class StateID : std::uint8_t { Start, Game, End };

    Engine::Routine Play();
    Engine::Routine Do(OperationID id, Engine::SceneObject* point);
    /// Who has skipped the work sees its end only.
    Engine::Routine FinishUp(bool isSkipped = true);
    Engine::Routine GlideToFinalizePosition();
    void OpenLocation();
    void Celebrate();
    Engine::Routine BringPart();
    Engine::Routine BringInsertObject(Engine::SceneObject& point);
    Engine::Routine BringAdditionalObject(Engine::SceneObject& point);
    /// To what stands there, or to the point itself.
    Engine::Routine BringInstrument(Engine::SceneObject& point);
    void MakeInstrument();
    void SaveOperationSettings(const OperationSettings& value);
    /// For as long as this goes on.
    void AddSoundList(const SoundList& list);
    /// Where a list of this repair has this key, that is heard; else what is usual.
    std::string_view SoundOf(std::string_view key, std::string_view usual) const;
    void InsertByItself(Engine::SceneObject& point, const OperationSettings& kind);
    void Skip();
    void ClearBench();
    /// As if the player had done what was left.
    void DoTheRest();
    /// A seam has no parts to count: it gets this many points, and other work beside it gets none.
    static constexpr int SeamPoints = 3;
    bool hasSeam = false, beginsWithSeam = false;

    Engine::Ref<Engine::SceneObject> repairObjectTransform;
    Engine::Ref<Engine::ParticleEffect> vfx;
    Engine::Ref<Location> location;
    Engine::Ref<ProgressPoints> progressPoints;
    Engine::Ref<QuonMinigames::HidingPart> progressPointsPart;

    StateID state = StateID::Start;
    std::size_t currentGroup = 0, currentOperation = 0; // of the task
    const OperationSettings* settings = nullptr;
    Engine::OwnRoutine game, gliding;
    OperationID lastOperation = OperationID::None;
    int drillOperationCounter = 0;
    bool isTouched = false, wasTouched = false, isDoublePress = false, hasSeenEnough = false;
    Modules::Sound::SoundHandle music, instrumentSound;
    std::vector<Modules::Sound::SoundHandle> sounds;
    std::vector<SoundList> soundLists;

    int itemCount = 0, currentItem = 0;
};

// The kinds of work. Each goes on until it is done.
Engine::Routine Drill(MinigameGameplay& game, Engine::SceneObject& point);
Engine::Routine Bump(MinigameGameplay& game, Engine::SceneObject& point);
Engine::Routine Glue(MinigameGameplay& game, Engine::SceneObject& point);
Engine::Routine Stitch(MinigameGameplay& game);

} // namespace Minigames::Screws
