/*
 * Draws the piece from its shape and lets one surface replace another. The renderer's own mesh and
 * material show the settled state; SetMaterial() fills them at once, stacks a coat on top, or
 * leaves a vanishing copy of the old look while the piece grows anew. Gates in the materials limit
 * which heights are visible, so that two surfaces meet at a moving edge. LateUpdate() rebuilds the
 * mesh when the shape's version changes and drives the coats until the newest has finished. Init()
 * has to come before anything that builds or measures the piece.
 */
#include "minigames/pottery/Pot.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Vector3;
using Engine::Texture;

namespace {

constexpr float Above = 1.1f, Below = -0.3f; // start and end of a sweep, in heights of the piece
constexpr float HidingGateLag = 0.1f;        // the old surface ends this far above the edge

// Turns the progress of a sweep into a height: 0 gives 1.1, 0.5 gives 0.4 and 1 gives -0.3.
float GateAt(const Base::Curve& sweep, float seconds) { return Base::Mix(Above, Below, sweep.At(seconds)); }

void Fill(Engine::Material& material, const FinalPotMaterialAsset& asset) {
    material.SetTexture("_MainTex", asset.pattern ? CutOut(*asset.pattern) : nullptr);
    material.SetTextureTiling("_MainTex", asset.patternRepeats, {});
    material.SetColor("_Color", asset.color);
    material.SetVector("_Surface", {asset.glossiness, asset.rings, asset.transparency});
    material.SetColor("_RoughColor", asset.roughColor);
}

const std::shared_ptr<Texture>& EmptyTexture() {
    static const auto nothing = std::make_shared<Texture>(1, 1);
    return nothing;
}

void HideAndDestroy(Engine::SceneObject& surface) {
    surface.SetActive(false); // until the end of the frame, glass would be drawn twice
    surface.Destroy();
}

} // namespace

void Pot::Init(const MinigameGameplaySettings& newSettings, MeshType newMeshType, TurningObjectParameters newShape) {
    settings = &newSettings;
    meshType = newMeshType;
    shape.emplace(std::move(newShape));
    Body().mesh = std::make_shared<Engine::Mesh>();
    Body().SetMaterial(std::make_shared<Engine::Material>("Pottery"));
    // Set before SetPaint(), which then sees no difference and doesn't build the mesh; Rebuild()
    // does it once, below.
    uvStart = 0;
    SetPaint({}, uvStart);
    Rebuild();
}

Engine::MeshRenderer& Pot::Body() const { return *Object().Get<Engine::MeshRenderer>(); }

void Pot::Build(float newUvStart, Engine::Mesh& mesh) const {
    CylinderConstructorVariant constructor(*settings, meshType);
    constructor.Yuv = newUvStart;
    constructor.Generate(*shape, mesh);
}

void Pot::Rebuild() {
    Build(uvStart, *Body().mesh);
    shownVersion = shape->Version();
}

void Pot::SetMaterial(const FinalPotMaterialAsset& asset, bool immediately, std::optional<float> newUvStart) {
    const float start = newUvStart.value_or(uvStart);
    // The pot keeps its own `uvStart` for now; the coat carries the new one until
    // CompleteMaterialChange().
    if (!immediately && previewChangeType == PreviewChangeType::Shader) return AddCoat(asset, start);
    // Must run before Fill(), as it copies the material with the old look.
    if (!immediately) Regrow();
    for (Coat& coat : coats)
        if (coat.body) HideAndDestroy(coat.body->Object());
    coats.clear();
    Engine::Material& material = Body().OwnMaterial();
    Fill(material, asset);
    material.SetFloat("_PortalUpperGate", 2); // above the piece, so that all of it is visible
    if (std::exchange(uvStart, start) != start) Rebuild();
}

void Pot::CompleteMaterialChange() {
    growth.Complete();
    for (auto& surface : std::exchange(oldSurfaces, {}))
        if (surface) HideAndDestroy(*surface);
    if (coats.empty()) return;
    // A copy, not a reference, because SetMaterial() clears `coats` before it reads the asset.
    // Older coats are skipped, as only the newest surface remains.
    const Coat newest = coats.back();
    SetMaterial(newest.asset, true, newest.uvStart);
}

void Pot::AddCoat(const FinalPotMaterialAsset& asset, float coatUvStart) {
    Engine::SceneObject& object = Object().AddChild("Glaze");
    object.SetLayerOfTree(Object().Layer());
    auto& body = object.Add<Engine::MeshRenderer>();
    body.castsShadows = Engine::ShadowCasting::Off; // the piece itself casts the shadow
    body.mesh = Body().mesh;
    if (coatUvStart != uvStart) {
        body.mesh = std::make_shared<Engine::Mesh>();
        Build(coatUvStart, *body.mesh);
    }
    const auto material = std::make_shared<Engine::Material>(*Body().SharedMaterial()); // copies the paint, too
    Fill(*material, asset);
    material->SetTexture("_PortalTexture", asset.fastSwitchingMask ? CutOut(*asset.fastSwitchingMask) : EmptyTexture());
    material->SetFloat("_PortalUpperGate", 2); // the copied material may be in the middle of a sweep
    body.SetMaterial(material);
    coats.push_back({&body, asset, coatUvStart});
    // Sets the gates for time 0 at once; otherwise the coat would keep the copied values until the
    // next LateUpdate().
    ShowCoats();
}

void Pot::Regrow() {
    // Stands beside the piece, not under it, because PopIn() animates the piece itself and a child
    // would be affected, too.
    Engine::SceneObject& object = Object().Parent()->AddChild("Last glaze");
    object.SetLayerOfTree(Object().Layer());
    object.SetLocalScale(Object().LocalScale());
    auto& oldBody = object.Add<Engine::MeshRenderer>();
    oldBody.castsShadows = Engine::ShadowCasting::Off;                           // the piece itself casts the shadow
    oldBody.mesh = std::exchange(Body().mesh, std::make_shared<Engine::Mesh>()); // Rebuild() may use another uvStart
    Rebuild();
    oldBody.SetMaterial(std::make_shared<Engine::Material>(*Body().SharedMaterial()));
    const Base::Curve& curve = SweepCurve({});
    // A curve of 0.9 seconds takes 0.45 at speed 2. The lower bound keeps a speed of 0 from
    // dividing by zero.
    const float seconds = curve.Duration() / std::max(previewSpeed, 0.01f);
    // The curve is captured as a copy, because the animation goes on after this method. Progress
    // runs from 0 to 1 but the curve is read in seconds, so half of 0.9 seconds is read at 0.45.
    const auto sweepAway = [&oldBody, curve](float progress) {
        oldBody.OwnMaterial().SetFloat("_PortalUpperGate", GateAt(curve, progress * curve.Duration()) + HidingGateLag);
    };
    Engine::Over(seconds, sweepAway).SetEase(Engine::Ease::Linear).TieTo(object);
    object.DestroyAfter(seconds);
    std::erase_if(oldSurfaces, [](const auto& surface) { return !surface; });
    oldSurfaces.emplace_back(&object);
    growth.Kill();
    growth = Engine::PopIn(Object(), seconds);
}

void Pot::SetPaint(const Paintings& layers, float newUvStart, bool areBandsOnTop) {
    constexpr const char* names[PaintKinds][2] = {{"_BurntTex", nullptr},
                                                  {"_BandsTex", "_BandsShine"},
                                                  {"_StrokesTex", "_StrokesShine"},
                                                  {"_PrintsTex", "_PrintsShine"}};
    Engine::Material& material = Body().OwnMaterial();
    for (std::size_t i = 0; i < PaintKinds; ++i) {
        // A missing layer has to be replaced by the empty texture, or the previous paint would
        // stay.
        material.SetTexture(names[i][0], layers[i].paint ? layers[i].paint : EmptyTexture());
        if (names[i][1]) material.SetTexture(names[i][1], layers[i].shine ? layers[i].shine : EmptyTexture());
    }
    material.SetFloat("_BandsOnTop", float(areBandsOnTop));
    // The start is built into the mesh, not set in the material, so a change needs a rebuild.
    if (uvStart == newUvStart) return;
    uvStart = newUvStart;
    Rebuild();
}

void Pot::SetBurningProgress(float progress) { Body().OwnMaterial().SetFloat("_BurningProgress", progress); }

void Pot::SetGlow(Base::Color color) { Body().OwnMaterial().SetColor("_EmissionColor", color); }
Base::Color Pot::Glow() const { return Body().SharedMaterial()->Color("_EmissionColor"); }

const Base::Curve& Pot::SweepCurve(const FinalPotMaterialAsset& asset) const {
    return asset.showCurve ? asset.showCurve : meshType == MeshType::Turning ? turningCurve : showingCurve;
}

void Pot::ShowCoats() {
    Engine::MeshRenderer* below = &Body();
    // Goes from the oldest coat to the newest. A coat's lower gate and the upper gate of the
    // surface below move together: at a progress of 0.5 on a shared curve they are at 0.4 and 0.5,
    // so both surfaces overlap by 0.1 and leave no gap.
    for (const Coat& coat : coats) {
        const Base::Curve& showCurve = SweepCurve(coat.asset);
        coat.body->OwnMaterial().SetFloat("_PortalGate", GateAt(showCurve, coat.time));
        // The surface below disappears with its own curve, if there is one.
        const Base::Curve& hideCurve = coat.asset.hideCurve ? coat.asset.hideCurve : showCurve;
        below->OwnMaterial().SetFloat("_PortalUpperGate", GateAt(hideCurve, coat.time) + HidingGateLag);
        below = coat.body.Get();
    }
}

void Pot::LateUpdate() {
    if (!shape) return;
    // Callers change the shape through Shape(); this comparison is how the mesh follows.
    if (shownVersion != shape->Version()) Rebuild();
    if (coats.empty()) return;
    for (Coat& coat : coats) coat.time += Engine::App().clock.UnscaledDelta() * previewSpeed;
    // Only the newest coat decides: when it has finished, older ones that still run go with it.
    if (coats.back().time >= SweepCurve(coats.back().asset).Duration()) return CompleteMaterialChange();
    ShowCoats();
}

float Pot::RadiusAt(float height) const {
    float radius = 0;
    shape->GetRadiusForY(height, radius);
    return radius + CylinderConstructorVariant::HalfWallThickness(WallWidth(), shape->GetUnevennessForY(height));
}

float Pot::InnerRadiusAt(float height) const {
    float radius = 0;
    shape->GetRadiusForY(height, radius);
    // Mirrors the outer wall at the middle of the wall: a middle radius of 1 and an outer one of
    // 1.1 give 0.9.
    return 2 * radius - RadiusAt(height);
}

std::optional<Pot::Spot> Pot::Hit(const Engine::Ray& ray, float tolerance) const {
    const Vector3 from = Object().WorldToLocal(ray.origin);
    const Vector3 direction = (Object().WorldToLocal(ray.origin + ray.direction) - from).Normalized();
    const float reach =
        shape->GetMaxRadius() + CylinderConstructorVariant::HalfWallThickness(WallWidth(), 1) + tolerance;
    const float middle = -Base::Dot(Vector3(from.x, 0, from.z), Vector3(direction.x, 0, direction.z));
    // The lower bound keeps a ray parallel to the axis from dividing by zero.
    const float slant = std::max(direction.x * direction.x + direction.z * direction.z, 0.0001f);
    // Walks along the part of the ray that is near enough to the axis, until it is within the piece.
    constexpr int steps = 256;
    // `middle / slant` is the distance along the ray to the point nearest to the axis. From (0, 1,
    // -5) along z with a reach of 2 it is 5, so the walk goes from 3 to 7 in steps of 4 / 256.
    const float start = middle / slant - reach / std::sqrt(slant), step = 2 * reach / std::sqrt(slant) / steps;
    for (int i = 0; i <= steps; ++i) {
        const Vector3 point = from + direction * (start + step * float(i));
        const float y = point.y;
        // The first sample within the outer wall counts, so the spot can lie up to about one step
        // behind the surface. The hollow of the piece counts as inside.
        if (y < 0 || y > shape->Height() || std::hypot(point.x, point.z) > RadiusAt(y) + tolerance) continue;
        return Spot{y, TurningObjectUtils::GetAngle({point.x, point.z}) / 360};
    }
    return std::nullopt;
}

} // namespace QuonMinigames::Potter
