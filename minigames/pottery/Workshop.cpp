/*
 * Controls the scene around the piece. SetUp() adapts wheel and tools to the environment, and
 * Update() then reads the pot's glow and foot in each frame to set the firelight and the shadow.
 * The wheel and the blowpipe replace each other: ShowBlowpipe() deactivates the wheel, and
 * RaiseWheel() relies on that state to bring it back. Speed changes of the wheel go to the table
 * controller.
 */
#include "minigames/pottery/Workshop.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"

#include <algorithm>

namespace QuonMinigames::Potter {

// `MinFirelight` isn't listed, as the steps set it while the game runs.
void Workshop::Describe(Base::Fields& f) {
    FIELDS(f, pot, wheel, shadow, hands, brush, iron, chisel, torch, fire, burner, coolingVfx, shavings, sawdust, glint,
           blowpipe, suspensionOutPos, chiselHidePos, burnerStartPos, transitionTime, transitionFromTurning,
           startStopTime, changeCurve, kiln, firelight, background);
}

/// Builds the disc of the wheel with the generator that makes the pots.
static std::shared_ptr<Engine::Mesh> WheelMesh() {
    // Without starting unevenness the profile has no bulge, and 8 rows are enough for a flat disc.
    MinigameGameplaySettings plain;
    plain.potStartingUnevenness = 0;
    plain.potHeightPrecission = 8;
    plain.generateMeshForWoodTurningOldWay = false;
    constexpr float radius = 0.78f, height = 0.1f;
    TurningObjectParameters shape(plain, height);
    // The lowest and the highest row are 0.02 narrower, 0.76 instead of 0.78, which bevels the
    // edges.
    for (int row = 1; row <= shape.Rows(); ++row)
        shape.SetRadius(row, radius - (row == 1 || row == shape.Rows() ? 0.02f : 0));
    auto mesh = std::make_shared<Engine::Mesh>();
    CylinderConstructorVariant(plain, MeshType::Turning).Generate(shape, *mesh);
    for (auto& corner : mesh->ChangeVertices()) corner.color = Base::Color::White;
    return mesh;
}

void Workshop::SetUp(const MinigameEnvironment& environment) {
    const bool isGlass = environment.TypeOfMinigame() == MinigameType::Blowing;
    pot->previewSpeed = environment.previewSpeed;
    pot->previewChangeType = environment.previewChangeType;
    if (isGlass) // glass throws no shadow
        pot->Object().Get<Engine::MeshRenderer>()->castsShadows = Engine::ShadowCasting::Off;

    // Without a material in the environment, the wheel keeps the one it has.
    if (const auto& material = environment.Sculpting.PotteryWheelMaterial) wheel->SetMaterial(material);
    wheel->mesh = WheelMesh();

    // If there is no copy, the present tool stays. The copy is made before the old tool is
    // destroyed, because the old tool provides the parent.
    const auto replaceTool = [](Engine::Ref<HandTool>& tool, const std::string& templateName) {
        HandTool* copy = CopyOfTemplate<HandTool>(templateName, *tool->Object().Parent());
        if (!copy) return;
        tool->Object().Destroy();
        tool = copy;
    };
    replaceTool(isGlass ? torch : chisel, environment.toolPrefab);
    replaceTool(brush, environment.BrushPrefab);
    replaceTool(iron, environment.BurnerPrefab);
    // Comes after the replacements, so that the new copies are hidden too.
    for (HandTool* tool : {brush.Get(), iron.Get(), chisel.Get(), torch.Get()}) tool->Hide();
}

void Workshop::Touch(Base::Vector2 point) const {
    if (!background) return;
    for (auto* decor : background->Object().GetAllBelow<BackgroundMovableDecor>())
        decor->Touch(craft.camera->ScreenRay(point));
}

void Workshop::Update(float seconds) {
    UpdateFirelight(seconds);
    UpdateShadow();
}

void Workshop::UpdateFirelight(float seconds) {
    if (!firelight) return;
    constexpr float changeSeconds = 0.7f, fullGlow = 0.75f;
    const Base::Color glow = pot->Glow();
    const auto time = static_cast<float>(Engine::App().clock.Now());
    const float flicker =
        fire && fire->IsEmitting() ? 1 + 0.06f * std::sin(time * 23) + 0.04f * std::sin(time * 41) : 1;
    // The brightest channel counts, and 0.75 already gives full light: a glow of 0.6 without fire
    // results in 0.8. The minimum is applied last, so it also holds for a cold piece.
    const float wanted = std::max(Base::Clamp01(flicker * std::max({glow.r, glow.g, glow.b}) / fullGlow), MinFirelight);
    const float current = firelight->color.a, maxChange = seconds / changeSeconds;
    // Limits the speed so that a change from 0 to 1 takes 0.7 seconds; a frame of 0.07 seconds
    // moves the alpha by at most 0.1.
    firelight->color.a = current + std::clamp(wanted - current, -maxChange, maxChange);
}

void Workshop::UpdateShadow() {
    // The shadow is larger than the foot of the piece, unless that is wide.
    constexpr float narrow = 0.075f, wide = 0.85f, perUnit = 2.6f;
    const float foot = pot->Shape().Contour()[1];
    // The factor falls from 1.2 at a foot of 0.075 to 1.0 at 0.85; a foot of 0.4625 lies in the
    // middle and gets 1.1.
    const float scale = Base::Mix(1.2f, 1.0f, (foot - narrow) / (wide - narrow));
    shadow->Object().SetLocalScale(Base::Vector3::One * foot * scale * perUnit);
}

// --- the wheel

void Workshop::RaiseWheel() {
    constexpr float depth = 2, seconds = 0.36f;
    // A wheel that is already active must not be lowered and raised again.
    if (wheel->Object().IsActive()) return;
    for (Engine::SceneObject* part : {&wheel->Object(), &shadow->Object()}) {
        part->SetActive(true);
        const Base::Vector3 position = part->LocalPosition();
        // The resting position is read before this shift and is the end of the movement, so each
        // part returns exactly to its place.
        part->SetLocalPosition(position - Base::Vector3::Up * depth);
        Engine::MoveLocalTo(*part, position, seconds).SetEase(Engine::Ease::OutCubic);
    }
}

// Switches only the renderers. The objects stay active, so RaiseWheel() doesn't take a wheel
// hidden here for one replaced by the blowpipe.
void Workshop::ShowWheel(bool value) {
    if (wheel) wheel->SetEnabled(value);
    if (shadow) shadow->SetEnabled(value);
}

void Workshop::StartWheel() {
    // Stops at once, so that the acceleration begins from rest even if the wheel is still slowing
    // down.
    craft.Table.Stop(0);
    craft.RestoreTableConfig(startStopTime);
}

void Workshop::ShowBlowpipe() {
    blowpipe->SetActive(true);
    wheel->Object().SetActive(false);
    shadow->Object().SetActive(false);
}

// The end sits 0.04 below the top, inside the glass. The position is set once per call and doesn't
// follow later changes of height.
void Workshop::MoveBlowpipeToGlass() { blowpipe->SetLocalPosition({0, pot->Shape().Height() - 0.04f, 0}); }

} // namespace QuonMinigames::Potter
