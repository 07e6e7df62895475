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

/// The values of one of the two surfaces that the shader knows.
struct SurfaceNames {
    Engine::ShaderName texture, color, look;
};
constexpr float Above = 1.1f, Below = -0.3f; // where a sweep begins and ends, by the height of the piece
constexpr float HidingGateLag = 0.1f;        // so far behind that goes what was there before
const SurfaceNames Present{"_MainTex", "_Color", "_Surface"}, Next{"_NextTex", "_NextColor", "_NextSurface"};

void Fill(Engine::Material& material, const SurfaceNames& names, const FinalPotMaterialAsset& asset) {
    material.SetTexture(names.texture, asset.pattern ? CutOut(*asset.pattern) : nullptr);
    material.SetTextureTiling(names.texture, asset.patternRepeats, {});
    material.SetColor(names.color, asset.color);
    material.SetVector(names.look, {asset.glossiness, asset.rings, asset.transparency});
    material.SetColor("_RoughColor", asset.roughColor);
}

const std::shared_ptr<Texture>& Nothing() {
    static const auto nothing = std::make_shared<Texture>(1, 1);
    return nothing;
}

} // namespace

void Pot::Init(const MinigameGameplaySettings& newSettings, MeshType newMeshType, TurningObjectParameters newShape) {
    settings = &newSettings;
    meshType = newMeshType;
    shape.emplace(std::move(newShape));
    Body().mesh = std::make_shared<Engine::Mesh>();
    Body().SetMaterial(std::make_shared<Engine::Material>("Pottery"));
    SetPaint({}, 0);
    Rebuild();
}

Engine::MeshRenderer& Pot::Body() const { return *Object().Get<Engine::MeshRenderer>(); }

void Pot::Rebuild() {
    CylinderConstructorVariant constructor(*settings, meshType);
    constructor.Yuv = uvStart;
    constructor.Generate(*shape, *Body().mesh);
    shownVersion = shape->Version();
}

void Pot::SetMaterial(const FinalPotMaterialAsset& asset, bool immediately) {
    if (!immediately && previewChangeType == PreviewChangeType::Blendshape) {
        Regrow();
        immediately = true;
    }
    Engine::Material& material = Body().OwnMaterial();
    afterNext.reset();
    if (sweep && !immediately) {
        afterNext = asset; // as soon as the last one has come all the way down
        return;
    }
    next = asset;
    Fill(material, immediately ? Present : Next, asset);
    sweep = immediately ? std::nullopt : std::optional(0.0f);
    material.SetTexture("_PortalTexture", asset.fastSwitchingMask ? CutOut(*asset.fastSwitchingMask) : Nothing());
    material.SetFloat("_PortalGate", 2);
    material.SetFloat("_PortalUpperGate", 2);
}

void Pot::Regrow() {
    Engine::SceneObject& place = Object().Parent()->AddChild("Last glaze");
    place.SetLayerOfTree(Object().Layer());
    place.SetLocalScale(Object().LocalScale());
    auto& last = place.Add<Engine::MeshRenderer>();
    last.mesh = Body().mesh;
    last.SetMaterial(std::make_shared<Engine::Material>(*Body().SharedMaterial()));
    const float seconds = SweepCurve().Duration() / std::max(previewSpeed, 0.01f);
    const auto sweepAway = [curve = SweepCurve()](Engine::MeshRenderer& body, float share) {
        body.OwnMaterial().SetFloat("_PortalUpperGate",
                                    Base::Mix(Above, Below, curve.At(share * curve.Duration())) + HidingGateLag);
    };
    Engine::Animate(
        last, [](const Engine::MeshRenderer&) { return 0.0f; }, sweepAway, 1.0f, seconds)
        .SetEase(Engine::Ease::Linear);
    place.DestroyAfter(seconds);
    Engine::PopIn(Object(), seconds);
}

void Pot::SetPaint(const Paintings& layers, float newUvStart) {
    constexpr const char* names[PaintKinds][2] = {{"_BurntTex", nullptr},
                                                  {"_BandsTex", "_BandsShine"},
                                                  {"_StrokesTex", "_StrokesShine"},
                                                  {"_PrintsTex", "_PrintsShine"}};
    Engine::Material& material = Body().OwnMaterial();
    for (std::size_t i = 0; i < PaintKinds; ++i) {
        material.SetTexture(names[i][0], layers[i].paint ? layers[i].paint : Nothing());
        if (names[i][1]) material.SetTexture(names[i][1], layers[i].shine ? layers[i].shine : Nothing());
    }
    if (uvStart == newUvStart) return;
    uvStart = newUvStart;
    Rebuild();
}

void Pot::SetBurningProgress(float share) { Body().OwnMaterial().SetFloat("_BurningProgress", share); }

void Pot::SetGlow(Base::Color color) { Body().OwnMaterial().SetColor("_EmissionColor", color); }
Base::Color Pot::Glow() const { return Body().SharedMaterial()->Color("_EmissionColor"); }

const Base::Curve& Pot::SweepCurve() const {
    return next.showCurve ? next.showCurve : meshType == MeshType::Turning ? turningCurve : showingCurve;
}

void Pot::LateUpdate() {
    if (!shape) return;
    if (shownVersion != shape->Version()) Rebuild();
    if (!sweep) return;
    constexpr float hurry = 3;
    *sweep += Engine::App().clock.UnscaledDelta() * previewSpeed * (afterNext ? hurry : 1);
    const Base::Curve& curve = SweepCurve();
    Engine::Material& material = Body().OwnMaterial();
    material.SetFloat("_PortalGate", Base::Mix(Above, Below, curve.At(*sweep)));
    if (next.hideCurve)
        material.SetFloat("_PortalUpperGate", Base::Mix(Above, Below, next.hideCurve.At(*sweep)) + HidingGateLag);
    if (*sweep < curve.Duration()) return;
    sweep.reset();
    Fill(material, Present, next);
    material.SetFloat("_PortalGate", 2);
    material.SetFloat("_PortalUpperGate", 2);
    if (const auto more = std::exchange(afterNext, {})) SetMaterial(*more, false);
}

float Pot::RadiusAt(float height) const {
    float radius = 0;
    shape->GetRadiusForY(height, radius);
    return radius + WallWidth();
}

std::optional<Pot::Spot> Pot::Hit(const Engine::Ray& ray) const {
    const Vector3 from = Object().WorldToLocal(ray.origin);
    const Vector3 way = (Object().WorldToLocal(ray.origin + ray.direction) - from).Normalized();
    const float reach = shape->GetMaxRadius() + WallWidth();
    const float middle = -Base::Dot(Vector3(from.x, 0, from.z), Vector3(way.x, 0, way.z));
    const float slant = std::max(way.x * way.x + way.z * way.z, 0.0001f);
    constexpr int steps = 256;
    const float start = middle / slant - reach / std::sqrt(slant), step = 2 * reach / std::sqrt(slant) / steps;
    for (int i = 0; i <= steps; ++i) {
        const Vector3 point = from + way * (start + step * float(i));
        float y = point.y, radius = 0;
        if (!shape->GetRadiusForY(y, radius)) continue;
        if (std::hypot(point.x, point.z) > radius + WallWidth()) continue;
        const float around = std::atan2(point.z, point.x) / (2 * Base::Pi);
        return Spot{y, around < 0 ? around + 1 : around};
    }
    return std::nullopt;
}

} // namespace QuonMinigames::Potter
