#pragma once

#include "engine/drawing/Camera.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/Minigame.h"
#include "minigames/pottery/HandTool.h"
#include "minigames/pottery/MinigameEnvironment.h"
#include "minigames/pottery/PaintLayer.h"
#include "minigames/pottery/Pot.h"
#include "minigames/pottery/PotteryTutorial.h"

namespace QuonMinigames::PotterPvP {
class Tournament;
}

namespace QuonMinigames::Potter {

/// What the steps of a run leave to each other. The pot itself stays on the wheel.
struct GameplayInformation {
    /// The pot on the wheel has been begun earlier: its shaping goes on.
    bool isShapeKept = false;
    int clay = -1, paintingMaterialIndex = -1;
    /// None: nothing was painted yet.
    std::shared_ptr<PaintLayer> paint;
    float uvStart = 0;
    /// How far the wheel was turned when the player painted last: that side is his.
    std::optional<float> front;
    /// How it was painted before a step: he may come back to that, and take back what he has done.
    std::map<StateType, std::vector<std::uint8_t>> paintBefore;
    Ornaments Worn;
    std::vector<Engine::Ref<Engine::SceneObject>> props, handles;
    /// The flowers or the lampshade.
    Engine::Ref<Engine::SceneObject> ornament;
};

/// Leads through a pottery run: one step after the other, as the environment wants them, with the pot on its wheel.
class MinigameController final : public QuonMinigames::MinigameController {
public:
    // --- the workshop

    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::SceneObject> turntable;
    Engine::Ref<Potter::Pot> pot;
    Engine::Ref<Engine::MeshRenderer> wheel;
    Engine::Ref<Engine::SpriteRenderer> shadow, leftHand, rightHand;
    Engine::Ref<HandTool> brush, iron, chisel, torch;
    Engine::Ref<Engine::ParticleEffect> fire, burner, shavings, sparkles, glint;
    float wheelRadius = 0.78f, wheelHeight = 0.1f;

    Rotor Wheel;
    /// Touches turn the wheel.
    bool AllowUserRotation = true;
    /// It turns by itself, or as it is told.
    bool IsRotorActive = true;

    // --- the run

    GameplayInformation GameplayInfo;
    const MinigameConfig& Config() const;
    const MinigameEnvironment& Environment() const;
    const MinigameGameplaySettings& Settings() const { return Config().SettingsFor(Environment()); }

    GameplayStateBase* CurrentState() const { return flow ? flow->CurrentState() : nullptr; }
    /// None beyond both ends.
    StateType GetStateType(int index) const;
    StateType NextStateType() const { return GetStateType(currentStateIndex + 1); }
    StateType PrevStateType() const { return GetStateType(currentStateIndex - 1); }
    void EnterNextState() { GoTo(currentStateIndex + 1); }
    /// In a tournament the player begins the step anew, and goes elsewhere when he wants to.
    void EnterPrevState() { GoTo(tournament ? currentStateIndex : currentStateIndex - 1); }
    void LoadChosenState(StateType type);
    /// Begins with new clay.
    void Reset();
    /// The piece as it is now. Begun ones can be gone on with.
    std::shared_ptr<MinigameRestorableData> Record() const;
    void GoOnWith(const MinigameRestorableData& begun, StateType state);
    /// The player has finished.
    void Complete();
    void SetClay(int index);
    /// What it is made of, with its glaze.
    const FinalPotMaterialAsset& Surface() const {
        return Environment().Glaze(GameplayInfo.paintingMaterialIndex, GameplayInfo.clay);
    }

    /// The paint layer of this run, which begins with the first brush.
    PaintLayer& Paint();
    /// For a step that paints. Answers whether the player has been there before, and has left something.
    bool BeginPainting(StateType step);
    void TakePaintBack(StateType step);
    void PlayAmbient(std::string_view sound);
    /// Moves the camera so far back that the whole piece is seen, and no nearer than this.
    void ShowWholePiece(float nearest = 0);

    void OnEntered() override;
    void OnMinigameReady() override;
    void OnBeforeClose() override;
    void OnMainPanelEvent(const MainPanelEvent& event) override;

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    void StartTutorial();
    void GoTo(int index);
    GameplayStateBase& MakeState(StateType type);

    std::vector<StateType> order;
    std::unique_ptr<GameFlow> flow;
    std::unique_ptr<PotteryTutorial> tutorial;         // none: the player knows it all
    std::shared_ptr<PotterPvP::Tournament> tournament; // none: it is made for the player alone
    int currentStateIndex = 0;
    Base::Vector3 cameraHome;
    Engine::Tween cameraWay;
    Modules::Sound::SoundHandle music, ambient;
};

/// A step of a pottery run.
class GameplayState : public GameplayStateBase {
public:
    virtual StateType Type() const = 0;
    std::string StateName() const final { return Base::NameOf(Type()); }

protected:
    MinigameController& Controller() const { return *controller; }
    Potter::Pot& ThePot() const { return *controller->pot; }
    const MinigameEnvironment& Environment() const { return controller->Environment(); }
    GameplayInformation& Info() const { return controller->GameplayInfo; }
    Minigame& TheMinigame() const { return controller->GetMinigame(); }

private:
    friend class MinigameController;
    MinigameController* controller = nullptr;
};

} // namespace QuonMinigames::Potter
