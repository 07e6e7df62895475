/*
 * Builds a paint bucket at runtime and shows its paint, both inside it and on the way down.
 * Bucket::Init() makes the model, the paint surface, one flow for each outlet of the preset, and
 * the shadow. UpdateSelf() then runs per pendulum step: it spins the model, advances the emitters
 * and lowers the paint. LateUpdate() turns the emitters' current particles into a tube or into
 * separate drops, so the visible paint follows the simulation and never feeds back into it.
 * Streams, drops and the shadow hang below the studio instead of the bucket, which is why they
 * have to be switched and placed separately.
 */
#include "minigames/painting/pendulum/Bucket.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/scene/Copy.h"
#include "minigames/framework/CopyOfTemplate.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Vector2;
using Base::Vector3;
using Engine::MeshBuilder;
using Engine::MeshRenderer;

namespace {

// Gives the body a new, empty mesh of its own, which the caller fills through MeshBuilder. Bodies
// can therefore be reshaped later without touching one another.
MeshRenderer& AddBody(Engine::SceneObject& parent, const char* name, int order) {
    auto& body = parent.AddChild(name).Add<MeshRenderer>();
    body.mesh = std::make_shared<Engine::Mesh>();
    body.SetOrder(order);
    body.castsShadows = Engine::ShadowCasting::Off; // there is a softer shadow
    return body;
}

void SetColor(MeshRenderer& body, Base::Color color) { body.OwnMaterial().SetColor("_Color", color); }
/// Sets the gloss of a body that was made here. Bodies from templates keep their own.
void SetGloss(MeshRenderer& body, float gloss) { body.OwnMaterial().SetFloat("_Glossiness", gloss); }

/// Adds a part from its template, or with default values if there is no such template.
template <class Part>
Part& AddPart(Engine::SceneObject& parent, const std::string& address) {
    Part* made = CopyOfTemplate<Part>(address, parent);
    return made ? *made : parent.AddChild("Part").Add<Part>();
}

} // namespace

void BucketPreset::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, bucket, material, color, rotation, paintFlowConsumptionPerSecond, outlets, outline,
           emptySurface, filledSurface, shadowRef, dyeSurface);
}

// --- BucketShadow

void BucketShadow::Describe(Base::Fields& f) {
    FIELDS(f, bottomY, bottomAlpha, bottomScale, topY, topAlpha, topScale, deltaPositionScale, positionOffset,
           offsetByY);
}

// Finds the highest upper plane among the canvases, as the shadow has a single height for all of
// them. The search starts from the present onSceneY, which is 0 at first, so canvases below 0
// don't pull the shadow down. Tops at 0.2 and 0.5 give 0.5.
void BucketShadow::Init(const std::vector<Canvas*>& canvases) {
    for (const Canvas* canvas : canvases)
        onSceneY = std::max(onSceneY, canvas->Object().Position().y + canvas->UpperPlaneY());
}

void BucketShadow::UpdateSelf(Vector3 bucket) {
    // Is 0 at bottomY and 1 at topY. With 2 and 12, a bucket at 7 gives 0.5. The lower limit of
    // the divisor prevents a division by zero when both heights are equal. The value is clamped
    // for the offset, while scale and alpha get it as it is.
    const float relativeHeight = (bucket.y - bottomY) / std::max(topY - bottomY, 0.01f);
    const Vector3 below(bucket.x * deltaPositionScale, onSceneY, bucket.z * deltaPositionScale);
    Object().SetPosition(below + positionOffset + offsetByY * Base::Clamp01(relativeHeight));
    Object().SetLocalScale(Vector3::One * Base::Mix(bottomScale, topScale, relativeHeight));
    Object().Get<Engine::SpriteRenderer>()->color.a = Base::Mix(bottomAlpha, topAlpha, relativeHeight);
}

// --- BucketDyeSurface

void BucketDyeSurface::Describe(Base::Fields& f) {
    FIELDS(f, physicSurfaceInertia, physicDamper, physicSurfaceDeviationScale, physicSurfaceDeviationLimit, surface,
           bucketSides, filledTracesY, emptyTracesY);
}

// Keeps a pointer to the preset, so the preset has to outlive this component. Whether the bucket
// is round depends on the template having set a surface, and this has to be decided before the
// code below assigns one itself.
void BucketDyeSurface::Init(const BucketPreset& newPreset, float newConsumptionDuration) {
    preset = &newPreset;
    consumptionDuration = newConsumptionDuration;
    isRound = !surface;
    if (!isRound) return;
    surface = &AddBody(Object(), "Surface", 0);
    // The disc has a radius of 1, so that UpdateSelf() can use the paint's radius directly as its
    // scale.
    MeshBuilder(*surface->mesh).AddRevolved(std::array<Vector2, 3>{{{1, 0}, {0.9f, 0.03f}, {0, 0}}});
    traces = &AddBody(Object(), "Traces", 0);
    SetGloss(*surface, 0.7f);
    SetGloss(*traces, 0.3f);
}

// Builds the wet band on the inner wall as a net of 41 by 5 vertices. The colour is set on each
// call, but the mesh is rebuilt only when the level has moved by at least 0.01 since the last
// build. The initial tracesLevel of -1 forces the first build.
void BucketDyeSurface::ShowTraces(float level, Base::Color color) {
    constexpr float dried = 0.55f;
    SetColor(*traces, Base::Mix(color, Base::Color::White, 0.25f).WithAlpha(1));
    if (tracesLevel >= 0 && std::abs(tracesLevel - level) < 0.01f) return;
    tracesLevel = level;
    // Makes the traces thinner towards the height where the bucket was full, with runs of paint in between.
    const float from = SurfaceAt(level).y - 0.2f, to = preset->filledSurface.y + 0.2f;
    // Divides heights below, so it must not be 0 even if the empty and the full surface are
    // equally high.
    const float depth = std::max(preset->filledSurface.y - preset->emptySurface.y, 0.1f);
    constexpr int columns = 41, rows = 5;
    MeshBuilder builder(*traces->mesh);
    builder.AddNet(columns, rows, [&](int column, int row) -> MeshBuilder::Vertex {
        // Column 40 wraps to 0, so the last column lies exactly on the first one and the ring has
        // no gap.
        const float fraction = float(column % (columns - 1)) / float(columns - 1), angle = -fraction * 2 * Base::Pi;
        // Whole numbers of waves, 7 and 13, let the runs continue evenly across the seam.
        const float runs =
            0.35f * std::sin(fraction * 2 * Base::Pi * 7) + 0.2f * std::sin(fraction * 2 * Base::Pi * 13);
        const float upwards = float(row) / float(rows - 1);
        // The runs grow as the bucket empties and vanish when it is full. With the default
        // surfaces and level 0.5, the band starts at 4.1 and `to` is 6.6; a run of 0.4 counts half
        // and raises the upper edge to 6.8. The limits keep the edge from dropping below the start
        // of the band.
        const float y = std::max(Base::Mix(from, std::max(to + runs * (1 - level), from), upwards), from);
        // Follows the slope of the wall, slightly outside the paint's own radius. By default,
        // height 4.3 is halfway up, which gives 2.625 + 0.03.
        const float radius = SurfaceAt(Base::Clamp01((y - preset->emptySurface.y) / depth)).x + 0.03f;
        return {{std::cos(angle) * radius, y, std::sin(angle) * radius},
                Vector3(-std::cos(angle), 0, -std::sin(angle)),
                {fraction, upwards},
                {1, 1, 1, Base::Mix(1.0f, dried, upwards)}};
    });
}

// Lowers the paint linearly with the time spent painting, then places, colours and tilts its
// surface. With a duration of 10 seconds, 2.5 seconds of painting leave level 0.75, which is
// height 5.35 with the default surfaces. Past the end the level stays at 0 until ResetSelf().
void BucketDyeSurface::UpdateSelf(bool isPainting, Base::Color color, float seconds) {
    if (isPainting) spendingTime += seconds;
    const float level = Base::Clamp01(1 - spendingTime / consumptionDuration);
    const Vector2 radiusAndHeight = SurfaceAt(level);
    surface->Object().SetLocalPosition({0, radiusAndHeight.y, 0});
    SetColor(*surface, color);
    for (const auto& side : bucketSides) {
        SetColor(*side, color);
        side->OwnMaterial().SetFloat("_ColorLevelY", Base::Mix(emptyTracesY, filledTracesY, level));
    }
    if (isRound) {
        // Widens the disc to the paint's radius but keeps its height scale at 1.
        surface->Object().SetLocalScale(Vector3(1, 0, 1) * radiusAndHeight.x + Vector3::Up);
        ShowTraces(level, color);
    }

    // The paint leans towards a point that stays behind the bucket.
    const Vector3 position = surface->Object().Position();
    // The anchor is pulled towards the bucket horizontally, in proportion to the distance, and
    // loses part of its speed on each call. Pull and loss don't depend on `seconds`, so the motion
    // looks different if the length or number of steps changes.
    const Vector3 toBucket = position - physicsAnchorPosition;
    physicsAnchorSpeed =
        (physicsAnchorSpeed + Vector3(toBucket.x, 0, toBucket.z) * physicDamper) * physicSurfaceInertia;
    physicsAnchorPosition += physicsAnchorSpeed * seconds;
    const Vector3 lag = (physicsAnchorPosition - position) * physicSurfaceDeviationScale;
    const Vector3 localLag = Object().WorldToLocalDirection({lag.x, 0, lag.z}); // the bucket spins
    Vector2 tilt(localLag.x, localLag.z);
    // Shortens the tilt without changing its direction. The length counts as an angle in radians:
    // with the defaults, a lag of 5 units gives 0.6, which is cut to 0.3, or about 17 degrees.
    if (tilt.Length() > physicSurfaceDeviationLimit) tilt = tilt.Normalized() * physicSurfaceDeviationLimit;
    // Leaning along x is a rotation about z, and leaning along z is one about x, hence the swapped
    // components.
    surface->Object().SetLocalRotation(Base::Quaternion::Euler(Vector3(-tilt.y, 0, tilt.x) * Base::RadiansToDegrees));
}

// --- Bucket

void Bucket::Init(const BucketPreset& newPreset, const std::vector<Canvas*>& canvases,
                  const std::shared_ptr<Engine::Sprite>& tail, Engine::SceneObject& studio) {
    preset = &newPreset;
    modelRoot = &Object().AddChild("Model");
    if (!CopyOfTemplate<Engine::SceneObject>(preset->bucket, *modelRoot)) MakeBody();
    dye = &AddPart<BucketDyeSurface>(*modelRoot, preset->dyeSurface);
    // The paint lasts as long as the first outlet's colour gradient. Without outlets, 1 keeps the
    // duration from being 0, as UpdateSelf() divides by it.
    dye->Init(*preset, preset->outlets.empty() ? 1 : preset->outlets[0].brush.gradientTime);

    for (const BucketPreset::Outlet& outlet : preset->outlets) {
        auto& outletObject = modelRoot->AddChild("Outlet");
        outletObject.SetLocalPosition({outlet.place.x, 0, outlet.place.y});
        MeshRenderer& stream = AddBody(studio, "Stream", 0);
        Engine::Material wet("PaintFlow");
        wet.SetFloat("_Glossiness", 0.75f);
        // Each stream gets its own copy of the material, because ShowStream() writes to it every
        // time and would otherwise change the brush's material.
        stream.SetMaterial(
            std::make_shared<Engine::Material>(outlet.brush.flowMaterial ? *outlet.brush.flowMaterial : wet));
        flows.push_back({PaintFlowEmitter(outlet.brush, canvases, tail),
                         &outletObject,
                         &stream,
                         {},
                         Engine::App().content.Load<Engine::ParticleEffect>(outlet.brush.dropVfxTemplate)});
    }
    shadow = &AddPart<BucketShadow>(studio, preset->shadowRef);
    shadow->Init(canvases);
    // A step of 0 seconds puts the paint at its full height in its first colour before any
    // painting starts.
    if (!flows.empty()) dye->UpdateSelf(false, flows[0].emitter.TheBrush().ColorAt(0), 0);
    // Has to come last, as it switches the children and the shadow made above. It takes effect
    // because isActive starts as true.
    SetActive(false);
}

// Puts the body below modelRoot, where it spins while painting, and the handle below the bucket
// itself, where it doesn't. Init() must have set both `preset` and modelRoot.
void Bucket::MakeBody() const {
    MeshRenderer& body = AddBody(*modelRoot, "Body", 0);
    MeshBuilder(*body.mesh).AddRevolved(preset->outline, {}, 40);
    if (preset->material) body.SetMaterial(preset->material);
    body.OwnMaterial().SetColor("_Color", preset->color);

    MeshRenderer& handle = AddBody(Object(), "Handle", 0);
    std::vector<MeshBuilder::Joint> arch;
    const float radius = preset->filledSurface.x + 0.4f, baseHeight = preset->filledSurface.y + 0.5f;
    for (int i = 0; i <= 24; ++i) {
        const float angle = Base::Pi * float(i) / 24;
        // Half an ellipse over the bucket. At i = 12 the angle is a quarter turn, so x is 0 and
        // the height is exactly 12, where the rope is fixed, whatever the size of the bucket.
        arch.push_back({{std::cos(angle) * radius, baseHeight + std::sin(angle) * (12 - baseHeight), 0}, 0.16f, {}});
    }
    MeshBuilder(*handle.mesh).AddTube(arch, 8, MeshBuilder::Ends::Round);
    SetColor(handle, {0.75f, 0.72f, 0.7f, 1});
    SetGloss(handle, 0.6f);
}

// Switches the children and not the object itself. Paint that is already falling belongs to the
// studio and stays visible; UpdateSelf() still advances it but tells the emitters that painting is
// off.
void Bucket::SetActive(bool value) {
    if (isActive == value) return;
    isActive = value;
    for (auto& child : Object().Children()) child->SetActive(value);
    shadow->Object().SetActive(value);
}

// Drops that lose their particles here are hidden by the next ShowDrops().
void Bucket::ResetBucket(bool resetDyeLevel) {
    for (Flow& flow : flows) flow.emitter.ResetEmitter();
    if (resetDyeLevel) dye->ResetSelf();
}

void Bucket::UpdateSelf(bool isPainting, float particlesGravity, float seconds) {
    if (isPainting)
        modelRoot->SetLocalRotation(modelRoot->LocalRotation() *
                                    Base::Quaternion::About(Vector3::Up, preset->rotation * seconds));
    // Runs after the rotation above, so that paint leaves from where the outlets are in this step.
    for (Flow& flow : flows) {
        flow.emitter.UpdateSelf(isPainting && isActive, flow.outlet->Position(), particlesGravity, seconds);
        Spatter(flow);
    }
    // The paint in the bucket follows the first outlet alone, in colour and in whether it is being
    // spent.
    if (!flows.empty())
        dye->UpdateSelf(flows[0].emitter.IsDrawing(),
                        flows[0].emitter.TheBrush().ColorAt(flows[0].emitter.EmissionTime()), seconds);
}

void Bucket::Spatter(const Flow& flow) {
    if (!flow.spatter) return;
    constexpr float seconds = 1;
    for (const PaintFlowParticle& drop : flow.emitter.LandedDrops()) {
        const Base::Color color = flow.emitter.TheBrush().ColorAt(drop.emissionTime);
        Engine::SceneObject& shown = Engine::Copy(*flow.spatter, &flow.stream->Object()).Object();
        shown.SetPosition(drop.position);
        // Equal ends of the colour range leave no variation, so the effect has the colour the drop
        // had when it left the bucket.
        for (auto* effect : shown.GetAllBelow<Engine::ParticleEffect>()) effect->colorFrom = effect->colorTo = color;
        shown.DestroyAfter(seconds);
    }
}

// Shows the flows even while the bucket is inactive, so that paint poured earlier can finish
// falling.
void Bucket::LateUpdate() {
    for (Flow& flow : flows) {
        if (flow.emitter.TheBrush().Settings().brushType == Brush::TypeOfBrush::Solid)
            ShowStream(flow);
        else
            ShowDrops(flow);
    }
    if (isActive) shadow->UpdateSelf(Object().Position());
}

void Bucket::ShowStream(const Flow& flow) const {
    const DrawingBrush& brush = flow.emitter.TheBrush();
    const auto& particles = flow.emitter.Particles();
    // From the newest particle down to the one that has just landed, without the flow before.
    struct Point {
        Vector3 position;
        float index;
    };
    std::vector<Point> points;
    constexpr std::size_t maxPoints = 100;
    // Walks from newest to oldest. If particles 0 to 2 have landed and 3 to 5 are falling, the
    // points are 5, 4, 3 and then the landing point of 2, which makes the stream reach the canvas.
    // If the newest one has landed, nothing is left to show. Index 0 is the start of a flow, so
    // the walk doesn't go on into an earlier one.
    for (auto particle = particles.rbegin(); particle != particles.rend() && points.size() <= maxPoints; ++particle) {
        if (particle->hasLanded && points.empty()) break;
        points.push_back({particle->hasLanded ? particle->landingPoint : particle->position, float(particle->index)});
        if (particle->hasLanded || particle->index == 0) break;
    }
    MeshRenderer& stream = *flow.stream;
    // Hides the renderer alone, as the effects from Spatter() are children of the same object.
    stream.SetEnabled(points.size() > 1);
    if (points.size() < 2) return;
    const auto [circlePoints, segments] = brush.Settings().flowMeshProvider;
    std::vector<MeshBuilder::Joint> joints;
    for (int i = 0; i < segments; ++i) {
        // Spreads a fixed number of joints evenly over however many points there are. With 5
        // points and 9 segments, i = 3 gives 1.5, halfway between points 1 and 2. The last joint
        // gives 4, where `first` is held at 3 with a fraction of 1, so that first + 1 stays in
        // range. The brush needs at least 2 segments.
        const float pointIndex = float(points.size() - 1) * float(i) / float(segments - 1);
        const auto first = std::min(static_cast<std::size_t>(pointIndex), points.size() - 2);
        const float fraction = pointIndex - float(first);
        // The texture position comes from the particles' indices, not from the place along the
        // tube, so the pattern falls together with the paint.
        const float index = Base::Mix(points[first].index, points[first + 1].index, fraction);
        joints.push_back({Base::Mix(points[first].position, points[first + 1].position, fraction),
                          brush.Settings().paintingFlowSize,
                          {brush.Settings().flowTextureLengthScale * index, 0, 0, 1}});
    }
    MeshBuilder(*stream.mesh).AddTube(joints, circlePoints, MeshBuilder::Ends::Round);
    brush.ShowFlow(*stream.SharedMaterial(), flow.emitter.EmissionTime());
}

Bucket::Flow::Drop Bucket::NewDrop(Engine::SceneObject& parent, const Brush& brush) {
    const auto& templates = brush.particleTemplates;
    auto* fromTemplate =
        templates.empty() ? nullptr : CopyOfTemplate<MeshRenderer>(Engine::App().random.Pick(templates), parent);
    MeshRenderer& body = fromTemplate ? *fromTemplate : AddBody(parent, "Drop", 0);
    constexpr std::array<Vector2, 7> outline = {
        {{0, -1}, {0.7f, -0.7f}, {1, 0}, {0.8f, 0.7f}, {0.4f, 1.5f}, {0.12f, 2.3f}, {0, 2.6f}}};
    if (!fromTemplate) {
        MeshBuilder(*body.mesh).AddRevolved(outline, {}, 14);
        SetGloss(body, 0.75f);
    }
    auto& shadow = parent.AddChild("Drop's shadow").Add<Engine::SpriteRenderer>();
    shadow.sprite = brush.blotShadow.picture;
    if (!shadow.sprite) shadow.sprite = Engine::App().content.Load<Engine::Sprite>("minigames/painting/SoftShadow");
    shadow.SetOrder(-4);
    // Lays the sprite flat on the ground.
    shadow.Object().SetLocalEuler({90, 0, 0});
    return {&body, &shadow};
}

/// Returns the drop for a particle. As long as it falls, it keeps the look that was picked for it.
Bucket::Flow::Drop& Bucket::DropFor(Flow& flow, const PaintFlowParticle& particle) {
    // Matches drops by the address of their particle, so a particle must not move in memory while
    // it falls. Null finds a free drop.
    const auto find = [&](const PaintFlowParticle* wanted) {
        return std::ranges::find(flow.drops, wanted, &Flow::Drop::particle);
    };
    const Brush& brush = flow.emitter.TheBrush().Settings();
    if (const auto current = find(&particle); current != flow.drops.end()) return *current;
    const auto unused = find(nullptr);
    // The returned reference holds only until `drops` grows again, so callers must not keep it for
    // the next particle.
    if (unused == flow.drops.end()) return flow.drops.emplace_back(NewDrop(flow.stream->Object(), brush));
    if (brush.particleTemplates.size() > 1) { // each drop gets a random look
        unused->body->Object().Destroy();
        unused->shadow->Object().Destroy();
        *unused = NewDrop(flow.stream->Object(), brush);
    }
    return *unused;
}

// Works in two passes: the first frees drops whose particle has landed or is gone, so that the
// second can reuse them right away.
void Bucket::ShowDrops(Flow& flow) {
    const DrawingBrush& brush = flow.emitter.TheBrush();
    const auto& particles = flow.emitter.Particles();
    for (Flow::Drop& drop : flow.drops) {
        // Compares addresses without reading through drop.particle, which may point to a particle
        // that no longer exists.
        const auto isItsParticle = [&drop](const PaintFlowParticle& other) { return &other == drop.particle; };
        const auto found = std::ranges::find_if(particles, isItsParticle);
        if (!drop.particle || (found != particles.end() && !found->hasLanded)) continue;
        drop.particle = nullptr;
        drop.body->Object().SetActive(false);
        drop.shadow->Object().SetActive(false);
    }
    for (const PaintFlowParticle& particle : particles) {
        if (particle.hasLanded) continue;
        Flow::Drop& drop = DropFor(flow, particle);
        drop.particle = &particle;
        const auto [from, to] = brush.GetUVs(particle.blotIndex);
        constexpr float maxSize = 1.5785f;
        // The size follows the part of the texture that the blot covers. A flow size of 4 and a
        // range from 0.25 to 0.5 give 1, while the whole range would give 4 and is cut to maxSize.
        const float size = std::min(brush.Settings().paintingFlowSize * (to - from), maxSize);
        drop.body->Object().SetActive(true);
        drop.body->Object().SetPosition(particle.position);
        const bool isFromTemplate = !brush.Settings().particleTemplates.empty();
        drop.body->Object().SetLocalScale(Vector3(1, isFromTemplate ? 2 : 1, 1) * size);
        SetColor(*drop.body, brush.ColorAt(particle.emissionTime));
        const Brush::BlotShadow& settings = brush.Settings().blotShadow;
        const float ground = particle.landingPoint.y;
        // Is 0 on the ground and 1 at topY or above. With ground 1 and topY 11, a drop at 6 gives
        // 0.5. As topY is a world height, it has to lie above the canvas.
        const float relativeHeight = Base::Clamp01((particle.position.y - ground) / (settings.topY - ground));
        const Vector3 below(particle.position.x * settings.deltaPositionScale, ground + 0.1f,
                            particle.position.z * settings.deltaPositionScale);
        drop.shadow->Object().SetActive(true);
        drop.shadow->Object().SetPosition(below + settings.positionOffset + settings.offsetByY * relativeHeight);
        drop.shadow->Object().SetLocalScale(
            Vector3::One * (size * Base::Mix(settings.bottomScale, settings.topScale, relativeHeight)));
        drop.shadow->color = {1, 1, 1, Base::Mix(settings.bottomAlpha, settings.topAlpha, relativeHeight)};
    }
}

} // namespace QuonMinigames::Pendulum
