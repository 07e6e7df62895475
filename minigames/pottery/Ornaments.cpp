/*
 * Builds the ornaments of a piece as child objects with their own meshes: rings of props on the
 * wall, handles, flowers in the vase, and a lamp or lid on top. Positions are computed from the
 * current shape, so they go stale when it changes; FitToShape() adapts stored placements to a new
 * shape, and AddOrnaments() builds objects from them. Flowers carry a component that swings them
 * in the physics steps; RestorePose() freezes it and PlayDecorJump() starts it again. The light of
 * a lamp is written both to its own material and to the glow of the piece.
 */
#include "minigames/pottery/Ornaments.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Clip.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CraftController.h"
#include "minigames/framework/Stem.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Color;
using Base::Vector3;
using Engine::Mesh;
using Engine::MeshBuilder;

void PropsDecorationAsset::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, count, angleOffset, size, stretch, color, glossiness, parts, model);
}

void HandleDecorationAsset::Describe(Base::Fields& f) { FIELDS(f, id, icon, height, model); }

void PotterDecorAsset::Item::Describe(Base::Fields& f) {
    FIELDS(f, sprite, decorVariantSmall, height, smallHeight, lean, offset, turn, potRadiusLimit, forceMultiplier);
}

void PotterLampAsset::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, shade, color, glow, finalStateLightRange, decorationStateLightRange, toothShineRoot,
           isResizable, referenceRadius, lampPosOffset, capMaterials, capIcons, showingAnimationClip, emissionCurve,
           IgnoreEmissionPlayAtFinal);
}

void OrnamentSettings::Describe(Base::Fields& f) {
    FIELDS(f, Props, Handles, FinalDecors, FinalLamps, maxHandleLenght, bigDecorPotHeightLimit, PotteryWheelMaterial);
}

namespace {

using Joint = MeshBuilder::Joint;
constexpr int TubeSides = 14;

// The mesh is empty at first; the caller fills it.
Engine::MeshRenderer& AddBody(Pot& pot, const std::string& name, Color color, float glossiness) {
    auto& body = pot.Object().AddChild(name).Add<Engine::MeshRenderer>();
    body.Object().SetLayerOfTree(pot.Object().Layer());
    body.mesh = std::make_shared<Mesh>();
    body.SetOrder(1);
    body.OwnMaterial().SetColor("_Color", color);
    body.OwnMaterial().SetFloat("_Glossiness", glossiness);
    return body;
}

// Horizontal unit vector: 0 degrees is +x, 90 degrees is +z. With 90 added to an angle on the
// wall, it points along the wall.
Vector3 DirectionAt(float degrees) {
    return {std::cos(degrees * Base::DegreesToRadians), 0, std::sin(degrees * Base::DegreesToRadians)};
}

float MiddleOf(const Pot& pot, const PropsInfo& ring) {
    return (float(ring.SegmentIndex) + 0.5f) * pot.Shape().Height() / float(ring.SegmentCount);
}

/// Returns the smallest radius in the upper half of the piece.
float MouthRadius(const Pot& pot) {
    // Skipping the lower half keeps a narrow foot from counting as the mouth: radii 0.1, 0.5, 0.3,
    // 0.4 give 0.3. The contour must not be empty, because the result is dereferenced.
    const auto& contour = pot.Shape().Contour();
    return *std::min_element(contour.begin() + std::ptrdiff_t(contour.size() / 2), contour.end());
}

// Returns a pointer into `assets`, which is valid until that vector changes, or null for an
// unknown id. If an id occurs twice, the first asset wins.
template <class Asset>
const Asset* Find(const std::vector<Asset>& assets, const std::string& id) {
    const auto found = std::ranges::find(assets, id, &Asset::id);
    return found == assets.end() ? nullptr : &*found;
}

/// Returns the tube of a drop that lies on the wall. Its middle is `around` degrees around the axis, at the height `y`.
std::vector<Joint> Drop(const Pot& pot, float around, float y, float radius, const PropsDecorationAsset::Part& part) {
    std::vector<Joint> line;
    constexpr int steps = 10;
    const float wallRadius = std::max(pot.RadiusAt(y), 0.05f), turn = part.turn * Base::DegreesToRadians;
    // Half a turn in ten steps: the thickness is zero at both tips and `radius` in the middle,
    // while `along` runs from -radius * stretch to +radius * stretch. A stretch of 2 thus makes
    // the drop twice as long as it is thick.
    for (int i = 0; i <= steps; ++i) {
        const float angle = Base::Pi * float(i) / steps, along = -std::cos(angle) * radius * part.stretch;
        // A turn of 0 leaves the drop upright, 90 degrees lays it around the piece. The clamp
        // keeps its tips between the foot and the rim.
        const float height = std::clamp(y + along * std::cos(turn), 0.0f, pot.Shape().Height());
        // Converts a length along the wall into degrees: 0.1 at a wall radius of 0.5 is 0.2
        // radians, or about 11.5 degrees.
        const float beside = along * std::sin(turn) / wallRadius * Base::RadiansToDegrees;
        line.push_back({DirectionAt(around + beside) * pot.RadiusAt(height) + Vector3::Up * height,
                        std::sin(angle) * radius, part.color});
    }
    return line;
}

/// Flower in a vase. Swings when the vase moves, returns to its initial rotation, and never passes through the wall.
class SwingingDecor final : public Engine::Component {
public:
    /// Free radius around the axis, at a height above the foot of the flower.
    struct Ring {
        float height, radius;
    };

    // The rotation that the object has now becomes its rest position, so it must be set before
    // this call.
    void Init(float newHeight, float forceMultiplier, std::vector<Ring> newRings) {
        height = newHeight;
        strength = forceMultiplier / PotterDecorAsset::Item::UsualForce;
        rings = std::move(newRings);
        straight = Object().LocalRotation();
    }
    // Keeps the address of `asset` until the jump is over, so the asset must live that long.
    void Jump(const PotterDecorAsset& asset) {
        // A flower that is already visible would snap to the start of the curve. With a scale of 1
        // and a curve that starts at 0, the excess is 1, and UpdateScale() lets it fade.
        excessHeight = isStanding ? Object().LocalScale().y - asset.jumpingCurve.At(0) : 0;
        isStanding = true;
        SetEnabled(true); // RestorePose() has disabled it
        jump = &asset;
        jumpTime = 0;
        UpdateScale();
    }

protected:
    // If the whole object was switched off, the flower isn't visible, and its next jump starts
    // directly from the curve.
    void Disabled() override { isStanding = Object().IsLive(); } // RestorePose() disables only the component
    void Update() override {
        if (!jump) return;
        jumpTime += Engine::App().clock.UnscaledDelta();
        UpdateScale();
        // Waits for the longer curve, because FixedUpdate() still reads the push from `jump`. This
        // has to follow UpdateScale(), which dereferences `jump`.
        if (jumpTime >= std::max(jump->jumpingCurve.Duration(), jump->physicsEnabledCurve.Duration())) jump = nullptr;
    }
    void FixedUpdate() override {
        Engine::SceneObject& vase = *Object().Parent();
        if (const float push = jump ? jump->physicsEnabledCurve.At(jumpTime) : 0; push > 0) {
            const Vector3 position = Object().LocalPosition(),
                          outward = Vector3(position.x, 0, position.z).Normalized();
            // A flower exactly on the axis has no outward direction, so it gets a fixed one.
            const Vector3 away = outward == Vector3::Zero ? -Vector3::Right : vase.LocalToWorldDirection(outward);
            end.Push(away * (0.03f * height * push)); // away from the axis
        }
        // Softer than the default, because the flower leans on the rim instead of being held at its end.
        constexpr StemPhysics physics{.followingForce = 0.03f, .physicsInertia = 0.9f, .amplitudeLimit = 0.3f};
        const Vector3 stem = straight * (Vector3::Up * height);
        // The target is where the tip would be at rest, in world space. When the vase moves, the
        // simulated end lags behind it, and that offset becomes the swing.
        const Vector3 bent = end.Follow(vase.LocalToWorld(Object().LocalPosition() + stem), physics) * strength;
        Vector3 swing = vase.WorldToLocalDirection(bent);
        // The limit is applied after `strength`, so a large multiplier can't exceed it: a stem of
        // 0.5 swings by at most 0.15.
        const float maxSwing = physics.amplitudeLimit * height, distance = swing.Length();
        if (distance > maxSwing) swing *= maxSwing / distance;
        // Starts from `straight` in each step instead of the current rotation, so that the swings
        // don't add up.
        Object().SetLocalRotation(Base::Turn(stem, KeepWithinWalls(stem + swing)) * straight);
    }

private:
    void UpdateScale() {
        constexpr float duckingTime = 0.1f; // seconds
        // The excess falls to zero within 0.1 seconds: an excess of 1 is still 0.5 after 0.05
        // seconds.
        const float excess = excessHeight * std::max(1 - jumpTime / duckingTime, 0.0f);
        Object().SetLocalScale({1, jump->jumpingCurve.At(jumpTime) + excess, 1});
    }
    // Finds where the stem crosses each ring and pulls that point back to the ring's radius.
    // Example: foot at x = 0.05, stem (0.2, 0.8, 0), ring of radius 0.06 at height 0.4. The stem
    // crosses at 0.05 + 0.2 * 0.5 = 0.15, is limited to 0.06, and becomes (0.06 - 0.05) * 2 = 0.02
    // wide. Ring heights must be above zero, because they are divisors.
    Vector3 KeepWithinWalls(Vector3 stem) const {
        const Vector3 foot(Object().LocalPosition().x, 0, Object().LocalPosition().z);
        for (const Ring& ring : rings) {
            const Vector3 point = foot + Vector3(stem.x, 0, stem.z) * (ring.height / std::max(stem.y, 0.01f));
            const float distance = point.Length();
            if (distance <= ring.radius) continue;
            const Vector3 limited = (point * (ring.radius / distance) - foot) * (stem.y / ring.height);
            stem = {limited.x, stem.y, limited.z};
        }
        return stem;
    }

    const PotterDecorAsset* jump = nullptr; // null = isn't leaping
    float jumpTime = 0, height = 1, strength = 1;
    bool isStanding = false; // whether the player sees the flower already
    float excessHeight = 0;  // of a standing flower, above the height at which a jump begins
    std::vector<Ring> rings;
    Base::Quaternion straight;
    StemEnd end;
};

} // namespace

/// Adds the model of an ornament to the mesh, `around` degrees around the axis at the height `y`. It leans with the
/// wall.
static void AddModel(const Pot& pot, const PropsDecorationAsset& asset, float around, float y, Mesh& mesh) {
    constexpr float step = 0.01f;
    const Vector3 direction = DirectionAt(around), side = DirectionAt(around + 90);
    // Tangent of the wall, from the radii just above and below `y`. On an upright wall both are
    // equal and this is simply up; where the piece widens, it leans outwards.
    const Vector3 up =
        (Vector3::Up * (2 * step) + direction * (pot.RadiusAt(y + step) - pot.RadiusAt(y - step))).Normalized();
    const Vector3 out = Base::Cross(up, side);
    // Axes of the model: x points out of the wall, y up along it, z around the piece.
    const auto turned = [&](Vector3 v) { return out * v.x + up * v.y + side * v.z; };
    const auto model = asset.model->ShadedCopy();
    auto& corners = mesh.ChangeVertices();
    // The triangles come first, because `corners.size()` must still be the number of corners that
    // were there before this model. Otherwise they would refer to wrong corners.
    for (const auto corner : model->Triangles())
        mesh.ChangeTriangles().push_back(static_cast<std::uint32_t>(corners.size() + corner));
    for (Mesh::Vertex corner : model->Vertices()) {
        corner.position = direction * pot.RadiusAt(y) + Vector3::Up * y +
                          turned(corner.position * Vector3(1, asset.stretch, 1) * asset.size);
        corner.normal = turned(corner.normal);
        corners.push_back(corner);
    }
}

// The whole ring becomes one object with one mesh. Its copies are spread evenly: a count of 4 with
// angles 10 and 5 gives 15, 105, 195 and 285 degrees. If the asset has a model, its `parts` are
// ignored.
Engine::SceneObject& AddProps(Pot& pot, const PropsDecorationAsset& asset, const PropsInfo& placement) {
    auto& body = AddBody(pot, asset.id, asset.color, asset.glossiness);
    const float y = MiddleOf(pot, placement), wallRadius = std::max(pot.RadiusAt(y), 0.05f);
    const auto angleOf = [&](int i) {
        return placement.Angle + asset.angleOffset + 360 * float(i) / float(asset.count);
    };
    if (asset.model) {
        for (int i = 0; i < asset.count; ++i) AddModel(pot, asset, angleOf(i), y, *body.mesh);
        return body.Object();
    }
    MeshBuilder builder(*body.mesh);
    for (int i = 0; i < asset.count; ++i)
        for (PropsDecorationAsset::Part part : asset.parts) {
            // `part` is a copy, so the asset keeps its own stretch.
            part.stretch *= asset.stretch;
            const float angle = angleOf(i);
            const float beside = part.offset.x * asset.size / wallRadius * Base::RadiansToDegrees;
            builder.AddTube(Drop(pot, angle + beside, y + part.offset.y * asset.size, asset.size * part.size / 2, part),
                            TubeSides);
        }
    return body.Object();
}

Engine::SceneObject& AddHandle(Pot& pot, const HandleDecorationAsset& asset, const HandleInfo& placement,
                               const PotSurface& surface) {
    Engine::SceneObject& handle = AddBody(pot, asset.id, surface.color, surface.glossiness).Object();
    MoveHandle(pot, handle, asset, placement);
    SetSurface(handle, surface);
    return handle;
}

void SetSurface(Engine::SceneObject& ornament, const PotSurface& surface) {
    Engine::Material& material = ornament.Get<Engine::MeshRenderer>()->OwnMaterial();
    material.SetColor("_Color", surface.color);
    material.SetFloat("_Glossiness", surface.glossiness);
    // Without a pattern the texture is cleared, so that one from an earlier surface doesn't stay.
    material.SetTexture("_MainTex", surface.pattern ? CutOut(*surface.pattern) : nullptr);
}

// Bends the model to the wall. The model is measured in heights of the handle, with x pointing
// away from the wall. Can be called repeatedly while the handle is dragged, because the corners
// are computed from the unchanged model each time.
void MoveHandle(Pot& pot, Engine::SceneObject& handle, const HandleDecorationAsset& asset, const HandleInfo& placement,
                Fastenings fastened) {
    if (!asset.model) return;
    const Mesh& model = asset.model->Surface();
    Mesh& mesh = *handle.Get<Engine::MeshRenderer>()->mesh;
    // The triangles don't depend on the placement, so they are copied only once.
    if (mesh.Triangles().empty()) mesh.ChangeTriangles() = model.Triangles();
    const Vector3 direction = DirectionAt(placement.Angle), side = DirectionAt(placement.Angle + 90);
    const auto turned = [&](Vector3 v) { return direction * v.x + Vector3::Up * v.y + side * v.z; };
    const float low = placement.Height - asset.height / 2;
    auto& corners = mesh.ChangeVertices();
    corners = model.Vertices();
    for (Mesh::Vertex& corner : corners) {
        constexpr float fastening = 0.15f; // fraction of the height
        const Vector3 point = corner.position * asset.height;
        // The lower and the upper half are attached separately. A loose half stays at
        // `placement.Distance` instead of reaching for the wall.
        const bool isFastened = corner.position.y < 0.5f ? fastened.bottom : fastened.top;
        const float wall = isFastened ? pot.RadiusAt(low + point.y) : placement.Distance;
        // 0 at the wall end of the model, 1 from x = 0.15 on. In between, the handle passes
        // smoothly from the radius of the wall to its own distance, which closes the gap.
        const float awayFromWall = Base::SmoothStep(corner.position.x / fastening);
        const float light = corner.color.a;
        // Has to precede the change of `corner.position`, because it needs the coordinates of the
        // model.
        corner.uv = {corner.position.x + corner.position.z, corner.position.y};
        corner.position =
            turned(point) + direction * Base::Mix(wall, placement.Distance, awayFromWall) + Vector3::Up * low;
        corner.normal = turned(corner.normal);
        // The model stores its shading in alpha; here it becomes a grey tone, and the corner
        // itself becomes opaque.
        corner.color = {light, light, light, 1};
    }
}

// `finger.x` is the distance from the axis, negative on the left, and `finger.y` the height. With
// a grip distance of 0.25, a finger at -0.75 puts the handle at a distance of 0.5 on the side of
// 180 degrees. It never gets closer than the wall at either of its ends.
HandleInfo HandleAt(const Pot& pot, const HandleDecorationAsset& asset, Base::Vector2 finger, float pieceRotation) {
    constexpr float gripFraction = 0.85f; // fraction of its width at which the finger holds it
    const float gripDistance = asset.model ? asset.model->Surface().GetBounds().max.x * asset.height * gripFraction : 0;
    const float half = asset.height / 2;
    const float wallRadius = std::max(pot.RadiusAt(finger.y - half), pot.RadiusAt(finger.y + half));
    return {asset.id, finger.y, (finger.x < 0 ? 180.0f : 0.0f) + pieceRotation,
            std::max(std::abs(finger.x) - gripDistance, wallRadius)};
}

// Tells which ends of a handle can be attached. `present` must not contain the handle itself,
// since it would then be in its own way.
Fastenings FasteningsOf(const Pot& pot, const OrnamentSettings& settings, const Ornaments& present,
                        const HandleDecorationAsset& asset, const HandleInfo& placement) {
    const float half = asset.height / 2;
    const bool isInTheWay = std::ranges::any_of(present.Handles, [&](const HandleInfo& other) {
        const HandleDecorationAsset* otherAsset = Find(settings.Handles, other.Id);
        // A dot product of 0.9 corresponds to about 26 degrees; handles further apart than that
        // may overlap in height.
        const bool isBeside = Base::Dot(DirectionAt(placement.Angle), DirectionAt(other.Angle)) < 0.9f;
        return otherAsset && !isBeside && std::abs(placement.Height - other.Height) < half + otherAsset->height / 2;
    });
    if (isInTheWay) return {false, false};
    // An end holds if it lies between foot and rim and the gap to the wall is at most
    // `maxHandleLenght`.
    const auto reaches = [&](float y) {
        return y >= 0 && y <= pot.Shape().Height() && placement.Distance - pot.RadiusAt(y) <= settings.maxHandleLenght;
    };
    return {reaches(placement.Height + half), reaches(placement.Height - half)};
}

static bool IsSmallIn(const Pot& pot, const PotterDecorAsset::Item& item, float bigDecorPotHeightLimit) {
    return item.decorVariantSmall && pot.Shape().Height() < bigDecorPotHeightLimit;
}

// Height above the rim. An item with a small picture but without a `smallHeight` keeps its usual
// height.
static float HeightIn(const Pot& pot, const PotterDecorAsset::Item& item, float bigDecorPotHeightLimit) {
    return item.smallHeight > 0 && IsSmallIn(pot, item, bigDecorPotHeightLimit) ? item.smallHeight : item.height;
}

Engine::SceneObject& AddDecor(Pot& pot, const PotterDecorAsset& asset, float bigDecorPotHeightLimit) {
    Engine::SceneObject& root = pot.Object().AddChild(asset.id);
    const float mouth = MouthRadius(pot);
    const float foot = pot.Shape().Height() * 0.45f;
    for (const auto& item : asset.items) {
        // Flowers that need a wider mouth are left out, so the result may have fewer children than
        // the asset has items, or none.
        if (mouth < item.potRadiusLimit || !item.sprite || !item.sprite->texture) continue;
        const Engine::Sprite& sprite =
            *(IsSmallIn(pot, item, bigDecorPotHeightLimit) ? item.decorVariantSmall : item.sprite);
        auto& body = root.AddChild(sprite.name).Add<Engine::MeshRenderer>();
        body.mesh = std::make_shared<Mesh>();
        // The stem starts inside the vase, so that part is added: for a piece of height 1 the foot
        // is at 0.45, and an item of 0.8 becomes 1.35 long, with the rim at 0.55 / 1.35 = 0.41 of
        // it.
        const float height = HeightIn(pot, item, bigDecorPotHeightLimit) + pot.Shape().Height() - foot;
        const float half = height * sprite.pixelSize.x / sprite.pixelSize.y / 2;
        const float offset = std::min(item.offset, mouth * 0.6f), rim = (pot.Shape().Height() - foot) / height;
        // Below the rim, the picture is cut to the width of the neck.
        const float neck = std::min(half, std::max(mouth * 0.85f - std::abs(offset), 0.03f));
        struct Part {
            float from, to, half;
        };
        // Two crossed pictures, so that the flower is visible from all sides.
        for (const float angle : {0.0f, 90.0f})
            for (const Part part : {Part{0, rim, neck}, Part{rim, 1, half}})
                MeshBuilder(*body.mesh, MeshBuilder::Old::Kept).AddNet(2, 2, [&](int x, int y) -> MeshBuilder::Vertex {
                    const float side = part.half * float(2 * x - 1), up = y ? part.to : part.from;
                    // Dividing by the full `half`, even below the rim, crops the picture there
                    // instead of squeezing it.
                    return {DirectionAt(angle + item.turn) * side + Vector3::Up * (height * up),
                            -Vector3::Forward,
                            {0.5f + side / half / 2, up},
                            {}};
                });
        body.SetMaterial(std::make_shared<Engine::Material>("Picture"));
        const auto texture = CutOut(sprite);
        texture->repeats = false;
        body.OwnMaterial().SetTexture("_MainTex", texture);
        const auto rotation = Base::Quaternion::Euler({0, item.turn, 0});
        body.Object().SetLocalPosition(rotation * Vector3(offset, 0, 0) + Vector3::Up * foot);
        // Must be set before Init(), which takes it as the rest position.
        body.Object().SetLocalRotation(rotation * Base::Quaternion::Euler({0, 0, -item.lean}));
        std::vector<SwingingDecor::Ring> rings;
        constexpr int steps = 6;
        constexpr float stem = 0.03f;
        // Samples the inner wall at six heights from just above the foot up to the rim, less the
        // thickness of the stem. The minimum keeps a very narrow neck from giving a negative
        // radius.
        for (int i = 1; i <= steps; ++i) {
            const float above = (pot.Shape().Height() - foot) * float(i) / steps;
            rings.push_back({above, std::max(pot.InnerRadiusAt(foot + above) - stem, 0.01f)});
        }
        body.Object().Add<SwingingDecor>().Init(height, item.forceMultiplier, std::move(rings));
    }
    root.SetLayerOfTree(pot.Object().Layer());
    return root;
}

void PlayDecorJump(Engine::SceneObject& decor, const PotterDecorAsset& asset) {
    for (auto* item : decor.GetAllBelow<SwingingDecor>()) item->Jump(asset);
}

// Greatest height above the rim among the flowers that fit this mouth; 0 if none does.
float FullHeight(const Pot& pot, const OrnamentSettings& settings) {
    float tallest = 0;
    for (const PotterDecorAsset& decor : settings.FinalDecors)
        for (const auto& item : decor.items)
            if (MouthRadius(pot) >= item.potRadiusLimit)
                tallest = std::max(tallest, HeightIn(pot, item, settings.bigDecorPotHeightLimit));
    return tallest;
}

// Measured from the top of the piece, where AddLamp() puts the lamp.
float FullHeight(const std::vector<PotterLampAsset>& lamps) {
    float tallest = 0;
    for (const PotterLampAsset& lamp : lamps) tallest = std::max(tallest, lamp.lampPosOffset.y + lamp.shade.height);
    return tallest;
}

// Includes inactive flowers, as RestorePose() does, because the rotations are matched by their
// order alone.
DecorPose PoseOf(const Engine::SceneObject& decor) {
    DecorPose pose;
    for (const auto* item : decor.GetAllBelow<SwingingDecor>(Engine::Inactive::Too))
        pose.push_back(item->Object().LocalRotation());
    return pose;
}

// Flowers beyond the end of a shorter pose keep swinging; with an empty pose, all do.
void RestorePose(Engine::SceneObject& decor, const DecorPose& pose) {
    const auto items = decor.GetAllBelow<SwingingDecor>(Engine::Inactive::Too);
    for (std::size_t i = 0; i < std::min(items.size(), pose.size()); ++i) {
        // Otherwise the next physics step would overwrite the rotation.
        items[i]->SetEnabled(false);
        items[i]->Object().SetLocalRotation(pose[i]);
    }
}

Engine::SceneObject& AddLamp(Pot& pot, const PotterLampAsset& asset, int glaze) {
    auto& body = AddBody(pot, asset.id, asset.color, asset.IsLamp() ? 0.3f : 0.9f);
    // A glaze of -1 turns into a huge unsigned number, so it finds no surface, and the lid keeps
    // the colour of the asset.
    const PotSurface* cap =
        std::size_t(glaze) < asset.capMaterials.size() ? &asset.capMaterials[std::size_t(glaze)] : nullptr;
    if (cap) SetSurface(body.Object(), *cap);
    MinigameGameplaySettings plain;
    plain.potStartingUnevenness = 0;
    TurningObjectParameters shape(plain, asset.shade.height);
    const auto rows = asset.shade.Rows(shape.Rows());
    const float widest = std::max(*std::ranges::max_element(rows), 0.01f);
    // Difference between the rim of this piece, including its wall, and the one for which the
    // shade was designed.
    const float widening =
        asset.isResizable ? pot.Shape().Contour().back() + pot.WallWidth() - asset.referenceRadius : 0;
    for (int row = 1; row <= shape.Rows(); ++row) {
        const float radius = rows[std::size_t(row)];
        // Rows up to a quarter of the greatest radius aren't widened, those from three quarters on
        // fully. With a greatest radius of 0.4, a row of 0.2 gets half of the widening.
        const float fraction = Base::Clamp01((radius / widest - 0.25f) / 0.5f); // a knob keeps its size
        shape.SetRadius(row, std::max(radius + widening * fraction, 0.001f));
    }
    CylinderConstructorVariant(plain, MeshType::Plafond).Generate(shape, *body.mesh);
    // Has to happen before the holder is added, so that the pattern repeats affect the shade
    // alone.
    for (auto& corner : body.mesh->ChangeVertices()) {
        corner.color = Color::White;
        if (cap) corner.uv = {corner.uv.x * cap->patternRepeats.x, corner.uv.y * cap->patternRepeats.y};
    }
    const Joint holder[] = {{{0, -0.12f, 0}, 0.03f, {}}, {{0, asset.shade.height * 0.6f, 0}, 0.03f, {}}};
    if (asset.IsLamp()) MeshBuilder(*body.mesh, MeshBuilder::Old::Kept).AddTube(holder, TubeSides);
    body.OwnMaterial().SetColor("_EmissionColor", asset.glow.WithAlpha(0));
    if (asset.IsLamp()) body.castsShadows = Engine::ShadowCasting::Off; // a light throws no shadow
    body.Object().SetLocalPosition(Vector3::Up * pot.Shape().Height() + asset.lampPosOffset);
    return body.Object();
}

void PlayLampAppearance(Engine::SceneObject& lamp, const PotterLampAsset& asset) {
    constexpr float seconds = 0.5f;
    if (asset.showingAnimationClip)
        PlayClip(lamp, "Lamp_Ani", asset.showingAnimationClip);
    else
        Engine::PopIn(lamp, seconds);
}

// `strength` dims both lights, `range` just the one on the piece: 0.5 and 0.4 give half the glow
// on the shade and 0.2 of it on the piece.
void SetLampLight(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset, float range, float strength) {
    if (!asset.IsLamp()) return;
    lamp.Get<Engine::MeshRenderer>()->OwnMaterial().SetColor("_EmissionColor", (asset.glow * strength).WithAlpha(0));
    pot.SetGlow((asset.glow * (strength * range)).WithAlpha(0));
}

void SwitchOnLamp(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset, float range) {
    if (!asset.IsLamp()) return;
    // AddLamp() leaves the shade glowing fully, so it has to be dark before the curve begins.
    SetLampLight(pot, lamp, asset, range, 0);
    // The piece may disappear during the animation, so it is checked each time. The lamp is
    // covered by TieTo(). `asset` is held by reference and must outlive the animation.
    const auto shine = [pot = Engine::Ref(&pot), &lamp, &asset, range](float progress) {
        const Base::Curve& curve = asset.emissionCurve;
        if (pot) SetLampLight(*pot, lamp, asset, range, curve.At(progress * curve.Duration()));
    };
    // Linear, because the curve already contains the timing; another ease would distort it.
    Engine::Over(asset.emissionCurve.Duration(), shine).SetEase(Engine::Ease::Linear).TieTo(lamp);
}

void DestroyOrnament(Engine::Ref<Engine::SceneObject>& ornament) {
    if (ornament) ornament->Destroy();
    ornament = nullptr;
}

// Moves rings to the new number of bands and drops ornaments that no longer fit. Flowers and lamp
// in `ornaments` stay as they are, since just the two lists are replaced at the end.
void FitToShape(const Pot& pot, const OrnamentSettings& settings, int segments, Ornaments& ornaments) {
    Ornaments fitting;
    // Takes the band that contains the middle of the old one, rounding down: index 3 of 8 becomes
    // 7 * 10 / 16 = 4 of 10. From 8 to 4 bands, indices 0 and 1 both become 0.
    const auto bandOf = [segments](const PropsInfo& ring) {
        return (2 * ring.SegmentIndex + 1) * segments / (2 * ring.SegmentCount);
    };
    const std::vector<PropsInfo>& rings = ornaments.Props;
    // Compares a ring with those before it in the list. Rings that shared a band from the start
    // have equal indices and stay together.
    for (const PropsInfo& ring : rings) {
        // If two bands become one, only the ring of the first one stays.
        const bool isTaken = std::any_of(rings.data(), &ring, [&](const PropsInfo& other) {
            return other.SegmentIndex != ring.SegmentIndex && bandOf(other) == bandOf(ring);
        });
        if (!isTaken) fitting.Props.push_back({ring.Id, bandOf(ring), segments, ring.Angle});
    }
    for (HandleInfo placement : ornaments.Handles) {
        const HandleDecorationAsset* asset = Find(settings.Handles, placement.Id);
        if (!asset) continue;
        const float half = asset->height / 2;
        // Moves a handle outwards if the wall has grown past it, but never inwards.
        placement.Distance = std::max(
            {placement.Distance, pot.RadiusAt(placement.Height - half), pot.RadiusAt(placement.Height + half)});
        // Checks against the handles accepted so far, so of two that collide the earlier one
        // stays. Unlike during dragging, both ends must hold.
        const Fastenings ends = FasteningsOf(pot, settings, fitting, *asset, placement);
        if (ends.top && ends.bottom) fitting.Handles.push_back(placement);
    }
    ornaments.Props = std::move(fitting.Props);
    ornaments.Handles = std::move(fitting.Handles);
}

PlacedOrnaments AddOrnaments(Pot& pot, const OrnamentSettings& settings, const Ornaments& ornaments, int glaze,
                             const PotSurface& handles) {
    PlacedOrnaments placed;
    for (const PropsInfo& placement : ornaments.Props) {
        const auto* asset = Find(settings.Props, placement.Id);
        // An unknown id leaves an empty entry, so that the indices still match those in
        // `ornaments`.
        placed.props.emplace_back(asset ? &AddProps(pot, *asset, placement) : nullptr);
    }
    for (const HandleInfo& placement : ornaments.Handles) {
        const auto* asset = Find(settings.Handles, placement.Id);
        placed.handles.emplace_back(asset ? &AddHandle(pot, *asset, placement, handles) : nullptr);
    }
    const auto isKnown = [](const auto& assets, std::optional<int> index) {
        return index && *index >= 0 && std::size_t(*index) < assets.size();
    };
    if (isKnown(settings.FinalDecors, ornaments.decorID)) {
        placed.decor =
            &AddDecor(pot, settings.FinalDecors[std::size_t(*ornaments.decorID)], settings.bigDecorPotHeightLimit);
        // Puts the flowers back as they were saved and stops their swinging.
        RestorePose(*placed.decor, ornaments.decorData);
    }
    if (isKnown(settings.FinalLamps, ornaments.plafondID))
        placed.lamp = &AddLamp(pot, settings.FinalLamps[std::size_t(*ornaments.plafondID)], glaze);
    return placed;
}

} // namespace QuonMinigames::Potter
