/*
 * Sets up the stone and the figure from one environment, then answers the questions of the guided
 * framework: which steps drop out, how the table turns, where the camera stands and which state
 * runs a step. OnEntered has to come first, since it checks the types that Config() and
 * Environment() later cast without a check. OnMinigameReady then starts the table and the first
 * state. The current stages of stone and figure decide whether sculpting and polishing are still
 * to do, so completed work drops out of the sequence by itself.
 */
#include "minigames/sculpting/MinigameController.h"

#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/motion/Animations.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/sculpting/states/ChoosingStates.h"
#include "minigames/sculpting/states/PolishingGameplayState.h"
#include "minigames/sculpting/states/SculptingGameplayState.h"

#include <stdexcept>

namespace QuonMinigames::DigIt {

using Type = MainPanelEvent::TypeOfEvent;

void MinigameController::Describe(Base::Fields& f) {
    GuidedController::Describe(f);
    FIELDS(f, gameplayObject, stone, sculpture, machine, shadow);
}

const MinigameConfig& MinigameController::Config() const {
    return static_cast<const MinigameConfig&>(GetMinigame().Config());
}

const MinigameEnvironment& MinigameController::Environment() const {
    return static_cast<const MinigameEnvironment&>(GetMinigame().Environment());
}

// Custom settings replace the defaults as a whole; single fields are not merged.
const MinigameGameplaySettings& MinigameController::Settings() const {
    return Environment().customGameplaySettings ? *Environment().customGameplaySettings
                                                : Config().defaultMinigameGameplaySettings;
}

/// Begins to calculate the surfaces that later steps need.
static void BeginSurfaces(const MinigameEnvironment& environment) {
    // Tools without a turning part and decorations without a figure hold null here.
    for (const auto& figure : {environment.machine.figure, environment.machine.turningFigure})
        if (figure) figure->BeginSurface();
    for (const DecorAsset& decor : environment.decorationAssets)
        if (decor.figure) decor.figure->BeginSurface();
}

void MinigameController::OnEntered() {
    const auto* environment = dynamic_cast<const MinigameEnvironment*>(&GetMinigame().Environment());
    if (!dynamic_cast<const MinigameConfig*>(&GetMinigame().Config()) || !environment)
        throw std::invalid_argument("This is no environment for sculpting");
    Engine::Log::Message("Scene is loaded");
    // Both parts are moved on into the stone and the figure below, so neither may be read again
    // after that.
    auto [stoneConfig, figure] = environment->TakeRunData();
    stone->Init(std::move(stoneConfig), Settings(), environment->sculptingStages.size());
    for (Engine::SceneObject* part : {&stone->Object(), &sculpture->Object()}) PutInPlace(*part);
    sculpture->Init(environment->Stone().abstractSculpture, std::move(figure), environment->polishingStages.size());
    Engine::Log::Message("Sculpture is loaded");
    Engine::Log::Message("Polishing settings is loaded");
    if (!environment->paintingMaterials.empty()) Engine::Log::Message("Painting settings is loaded");
    Engine::Log::Message("Decor settings is loaded");
    // True only if a default index of at least 0 exists. Otherwise material 0 dresses the stone
    // until the player chooses, and nothing is recorded yet.
    const bool isGiven = IsLeftOut("MaterialChoosing");
    SetMaterial(isGiven ? environment->defaultMaterialIndex : 0);
    if (isGiven) Record("material", Choices.Material);
    // IsLeftOut() looks at the remaining stages and not at these two flags, so a skipped step has
    // to be completed here to drop out.
    if (environment->isSculptingGameplayStateSkippable) stone->RemoveAll();
    if (environment->isPolishingGameplayStateSkippable) sculpture->PolishAll();
    machine->Object().SetActive(false);
    // The default shadow gives way only if the environment's own one could be added.
    if (AddToPiece(environment->occlusionShadowTemplate)) shadow->SetActive(false);
    wowEffect = AddToPiece(environment->wowEffectObjectRoot);
    ShowWowEffect(false);
    BeginSurfaces(*environment);
}

Engine::SceneObject* MinigameController::AddToPiece(const std::string& address) const {
    auto* part = CopyOfTemplate<Engine::SceneObject>(address, *gameplayObject);
    if (part) PutInPlace(*part);
    return part;
}

// Changes the transform that the part already has: position 4 with scale 0.5 and offset 1 becomes
// 4 * 0.5 + 1 = 3. A second call would scale and shift the part again, so it must pass through
// here only once.
void MinigameController::PutInPlace(Engine::SceneObject& part) const {
    const Base::Vector3 scale = Environment().scaleGameplayObjectOnScene;
    part.SetLocalPosition(part.LocalPosition() * scale + Environment().positionGameplayObjectOnScene);
    part.SetLocalScale(part.LocalScale() * scale);
}

void MinigameController::OnMinigameReady() {
    rotateSounds = Modules::Sound::RandomSoundList(Config().tableRotateSounds);
    rotateShortSounds = Modules::Sound::RandomSoundList(Config().tableRotateShortSounds);
    Begin(Config().table);
    // Set before NextState(), so that the first state already turns with this curve.
    if (const auto& curve = Settings().targetObjectRotationAngleCurve) Table.turningCurve = curve;
    NextState();
}

void MinigameController::SetMaterial(int index) {
    const auto& materials = Environment().sculptureMaterials;
    // An index out of range changes neither the choice nor the look, so both stay in step. The
    // test for negative values comes first, because the cast would turn -1 into a huge number.
    if (index < 0 || std::size_t(index) >= materials.size()) return;
    Choices.Material = index;
    stone->SetMaterial(materials[std::size_t(index)]);
    sculpture->SetMaterial(materials[std::size_t(index)]);
}

std::optional<Base::Vector3> MinigameController::CameraOf(const CraftStep& step) const {
    // If decorating is skippable, even the finale falls back to the usual camera.
    const bool showsDecor = step.state == "DecorChoosing" || step.state == "Finalization";
    const auto& position = Environment().decorCameraPosition;
    return position && showsDecor && !Environment().isDecorGameplayStateSkippable ? position
                                                                                  : GuidedController::CameraOf(step);
}

void MinigameController::CelebrateStage(const SculptureProcessingStage& stage) const {
    GetMinigame().Services().Play(stage.OnCompleteSound);
    if (stage.OnCompleteAnimation) PlayClip(*gameplayObject, "stage", stage.OnCompleteAnimation);
}

// Collects one surface per frame, so the waiting for those that BeginSurfaces() started is spread
// out. The loop refers to the environment across frames, so controller and environment must
// outlive the routine. Without decorations, `onComplete` still runs, one frame later.
Engine::Routine MinigameController::PrepareContent(std::function<void()> onComplete) const {
    co_await Engine::EndOfFrame();
    for (const DecorAsset& decor : Environment().decorationAssets) {
        if (decor.figure) decor.figure->Surface();
        co_await Engine::EndOfFrame();
    }
    onComplete();
}

Finale::Settings MinigameController::FinaleSettings() const {
    Finale::Settings finale = GuidedController::FinaleSettings();
    if (Settings().finalAnimationClip) finale.clip = Settings().finalAnimationClip;
    // A clip of 2.5 seconds with an additional delay of 1 gives 3.5. Without a clip the delay
    // doesn't count either.
    finale.afterPraise = finale.clip ? finale.clip->length + Config().additionalFinishDelayTime : 0;
    finale.keepsAmbient = true; // the ambient sound of the table that stands still
    return finale;
}

void MinigameController::OnHintStarted() {
    const Base::Vector3 eye = camera->Object().Position();
    const auto showAt = [this](const char* hand, std::optional<Base::Vector3> position) {
        // No point is left when the work is done; the hand then isn't placed.
        if (position) GetMinigame().Panel().PlaceTutorialWidget(hand, camera->WorldToScreen(*position).XY());
    };
    if (CurrentState()->StateName() == "Sculpting") showAt("Knock", stone->PointToKick(eye));
    if (CurrentState()->StateName() == "Polishing")
        showAt("Paint", sculpture->RoughestPoint(eye, Settings().polishingBrushRadius));
}

void MinigameController::Record(const char* part, int index) {
    GetMinigame().Result().FinalDataResult[part] = std::to_string(index);
}

void MinigameController::OnMainPanelEvent(const MainPanelEvent& event) {
    // Runs before the base class handles the release. The speed at that moment picks the long or
    // the short sound; a table with a restricted angle stays silent.
    if (event.EventType == Type::TouchUp && AllowUserRotation && !Table.IsAngleRestricted())
        GetMinigame().Services().PlayVaried(Table.GetCurrentRotationSpeed() > Settings().angleDeltaToPlayRotSound
                                                ? rotateSounds.Get()
                                                : rotateShortSounds.Get());
    if (event.EventType == Type::ButtonApply_Click) EndTutorial(); // the player knows how to go on
    GuidedController::OnMainPanelEvent(event);
}

// Looks from the most specific source to the most general: the current stage, then the
// environment's entry for this state, then the step itself. A stage of -1 must not reach the
// index, so it falls through to the later sources.
RotationSettings MinigameController::OwnRotationOf(const CraftStep& step) const {
    const int layer = stone->CurrentSculptingStageIndex(), side = sculpture->CurrentPolishingStageIndex();
    if (step.state == "Sculpting" && layer >= 0)
        return Environment().sculptingStages[std::size_t(layer)].RotationSettings;
    if (step.state == "Polishing" && side >= 0)
        return Environment().polishingStages[std::size_t(side)].RotationSettings;
    const auto& rotations = Environment().stateRotationSettings;
    const auto found = rotations.find(step.state);
    return found == rotations.end() ? step.settings.rotation : found->second;
}

std::optional<RotationSettings> MinigameController::RotationOf(const CraftStep& step) const {
    // While no decoration is chosen (-1), the step still turns the table to its own rotation.
    const bool hasDecor = step.state == "DecorChoosing" && Choices.Decor >= 0;
    if (step.state == "Finalization" || hasDecor) return std::nullopt; // keeps the side that the player has chosen
    return OwnRotationOf(step);
}

bool MinigameController::IsLeftOutOnWayBack(const std::string& state) const {
    // Unlike in IsLeftOut(), the skippable flag doesn't count for painting here, only a lack of
    // paints.
    return state == "Painting" ? Environment().paintingMaterials.empty() : GuidedController::IsLeftOutOnWayBack(state);
}

// For sculpting and polishing the answer changes during the run, as stages are completed. States
// without a rule, such as the finale, stay in the sequence.
bool MinigameController::IsLeftOut(const std::string& state) const {
    const MinigameEnvironment& environment = Environment();
    if (state == "MaterialChoosing")
        return environment.isMaterialChooseGameplayStateSkippable && environment.defaultMaterialIndex >= 0;
    if (state == "Sculpting") return stone->CurrentSculptingStageIndex() < 0;
    if (state == "Polishing") return sculpture->CurrentPolishingStageIndex() < 0;
    if (state == "Painting") return environment.isPaintGameplayStateSkippable || environment.paintingMaterials.empty();
    if (state == "DecorChoosing")
        return environment.isDecorGameplayStateSkippable || environment.decorationAssets.empty();
    return false;
}

// These names must match the strings that IsLeftOut(), CameraOf() and the rotation methods
// compare. An unknown name gives null.
TableState* MinigameController::MakeState(const std::string& state, Engine::SceneObject& object) {
    if (state == "MaterialChoosing") return &object.Add<MaterialChoosingGameplayState>();
    if (state == "Sculpting") return &object.Add<SculptingGameplayState>();
    if (state == "Polishing") return &object.Add<PolishingGameplayState>();
    if (state == "Painting") return &object.Add<PaintingGameplayState>();
    if (state == "DecorChoosing") return &object.Add<DecorChoosingGameplayState>();
    if (state == "Finalization") return &object.Add<FinalizationGameplayState>();
    return nullptr;
}

} // namespace QuonMinigames::DigIt
