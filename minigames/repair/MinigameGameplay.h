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

/// Controller of repairs: does the operations of a task one after the other, each until it is done. The player works
/// with one finger anywhere on the screen.
class MinigameGameplay final : public QuonMinigames::MinigameController {
public:
    const Task& GetTask() const { return static_cast<const Task&>(GetMinigame().Environment()); }
    /// Returns the settings of the current kind of work.
    const OperationSettings& Settings() const { return *settings; }
    bool WorksWithHammer() const { return settings == &GetTask().bumpSettings; }

    // --- objects on the workbench

    Engine::Ref<Minigames::Screws::RepairObject> RepairObject;
    Engine::Ref<Instrument> CurrentInstrument;
    Engine::Ref<InsertObject> CurrentInsertObject;
    /// Object that arrives with the tool, such as glue. Can be null.
    Engine::Ref<AdditionalObject> CurrentAdditionalObject;
    /// Index for the next bead of glue: its templates take turns.
    int glueCreamIndex = 0;
    /// Takes the bead of glue from CurrentAdditionalObject, and lays it on the point.
    GlueCream& LayCream(Engine::SceneObject& point) const;
    Engine::Ref<CameraShaker> shaker;
    /// Adds a fastener that goes in without the player.
    void InsertByItself(Engine::SceneObject& point) { InsertByItself(point, Settings()); }

    // --- for the operations

    /// Whether a finger is on the screen.
    bool IsTouched() const { return isTouched; }
    /// Whether there is a touch, or was one since the last call, however short.
    bool TakeTouch() { return std::exchange(wasTouched, false) || isTouched; }
    /// Whether a finger has come down since the last TakeTouch(). One that is still there from before doesn't count.
    bool IsTouchedAnew() const { return wasTouched; }
    /// Whether the last touch came soon after the one before, and near it.
    bool IsDoublePress() const { return isDoublePress; }
    /// Forgets a touch that has come at a time when it can't have an effect.
    void ForgetTouch() { wasTouched = false; }
    /// Plays a sound, which ends with the repair at the latest.
    void PlaySound(std::string_view sound);
    /// Starts or stops the tool, with its sound, its effects and the view of the camera. Can be called in each frame.
    void SetWorking(bool value);
    /// Shows the progress of the current work, from 0 to 1. With `isDone`, the next work begins at 0.
    void UpdateInsertObject(float amount, bool isDone);
    /// Hides the progress and the skip button if no work is left. With nails, both stay until the end of the repair.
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
    /// Shows the end of the repair. With `isSkipped`, the game does the rest of the work.
    Engine::Routine FinishUp(bool isSkipped = true);
    Engine::Routine GlideToFinalizePosition();
    void OpenLocation();
    void Celebrate();
    Engine::Routine BringPart();
    Engine::Routine BringInsertObject(Engine::SceneObject& point);
    Engine::Routine BringAdditionalObject(Engine::SceneObject& point);
    /// Moves the tool to the fastener at this point, or to the point itself.
    Engine::Routine BringInstrument(Engine::SceneObject& point);
    void MakeInstrument();
    /// Lets the tool shrink and disappear.
    void RemoveInstrument();
    void SaveOperationSettings(const OperationSettings& value);
    /// Adds a list of sounds until the end of the repair.
    void AddSoundList(const SoundList& list);
    /// Returns `key` if a list of this repair has such a sound, otherwise `fallback`.
    std::string_view SoundOf(std::string_view key, std::string_view fallback) const;
    void InsertByItself(Engine::SceneObject& point, const OperationSettings& kind);
    void Skip();
    void ClearBench();
    /// Drives in all fasteners that are left.
    void InsertRemainingFasteners();
    /// Number of progress points for a seam, which has no parts to count. Other work beside a seam has no points.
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
    OperationID lastOperation = OperationID::None;
    int drillOperationCounter = 0;
    bool isTouched = false, wasTouched = false, isDoublePress = false, hasPressedContinue = false;
    Modules::Sound::SoundHandle music, instrumentSound;
    std::vector<Modules::Sound::SoundHandle> sounds;
    std::vector<SoundList> soundLists;

    bool isFinalClipPlaying = false;    // the object gets its final form
    int itemCount = 0, currentItem = 0; // pieces of work in the task, and how many of them are done
    Engine::OwnRoutine gameRoutine, glideRoutine;
};

// The kinds of work. Each routine goes on until the work is done.
Engine::Routine Drill(MinigameGameplay& game, Engine::SceneObject& point);
Engine::Routine Bump(MinigameGameplay& game, Engine::SceneObject& point);
Engine::Routine Glue(MinigameGameplay& game, Engine::SceneObject& point);
Engine::Routine Stitch(MinigameGameplay& game);

} // namespace Minigames::Screws
