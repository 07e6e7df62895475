#include "minigames/pottery/Ornaments.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/Stem.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Color;
using Base::Vector3;
using Engine::Mesh;
using Engine::MeshBuilder;

void PropsDecorationAsset::Describe(Base::Fields& f) {
    f("id", id)("icon", icon)("count", count)("size", size)("stretch", stretch)("color", color);
    f("glossiness", glossiness);
}

void HandleDecorationAsset::Describe(Base::Fields& f) {
    f("id", id)("icon", icon)("height", height)("reach", reach)("thickness", thickness);
}

void PotterDecorAsset::Item::Describe(Base::Fields& f) {
    f("sprite", sprite)("height", height)("lean", lean)("offset", offset)("potRadiusLimit", potRadiusLimit);
}

void OrnamentSettings::Describe(Base::Fields& f) {
    f("Props", Props)("Handles", Handles)("FinalDecors", FinalDecors)("FinalLamps", FinalLamps);
    f("maxHandleLenght", maxHandleLenght);
}

namespace {

using Joint = MeshBuilder::Joint;
constexpr int TubeSides = 14;

/// It stands along `up`.
std::vector<Joint> Drop(Vector3 middle, Vector3 up, float radius, float stretch) {
    std::vector<Joint> line;
    constexpr int steps = 10;
    for (int i = 0; i <= steps; ++i) {
        const float angle = Base::Pi * float(i) / steps;
        line.push_back({middle - up * (std::cos(angle) * radius * stretch), std::sin(angle) * radius, {}});
    }
    return line;
}

Engine::MeshRenderer& AddBody(Pot& pot, const std::string& name, Color color, float glossiness) {
    auto& body = pot.Object().AddChild(name).Add<Engine::MeshRenderer>();
    body.Object().SetLayerOfTree(pot.Object().Layer());
    body.mesh = std::make_shared<Mesh>();
    body.SetOrder(1);
    body.OwnMaterial().SetColor("_Color", color);
    body.OwnMaterial().SetFloat("_Glossiness", glossiness);
    return body;
}

Vector3 Way(float degrees) {
    return {std::cos(degrees * Base::DegreesToRadians), 0, std::sin(degrees * Base::DegreesToRadians)};
}

/// Of the outer wall.
float RadiusAt(const Pot& pot, float y) {
    float radius = 0;
    pot.Shape().GetRadiusForY(y, radius);
    return radius + pot.WallWidth();
}

float MiddleOf(const Pot& pot, const PropsInfo& ring, int segments) {
    return (float(ring.SegmentIndex) + 0.5f) * pot.Shape().Height() / float(std::max(segments, 1));
}

template <class Asset>
const Asset* Find(const std::vector<Asset>& assets, const std::string& id) {
    const auto found = std::ranges::find(assets, id, &Asset::id);
    return found == assets.end() ? nullptr : &*found;
}

/// A flower in a vase, which stands as it was put there when nothing moves.
class SwingingDecor final : public Engine::Component {
public:
    void Begin(float newHeight) {
        height = newHeight;
        straight = Object().LocalRotation();
    }
    void Jump(float delay) {
        const Vector3 place = Object().LocalPosition();
        Object().SetLocalPosition(place - Vector3::Up * (height * 0.75f));
        Object().SetLocalScale({0.5f, 0.2f, 0.5f});
        constexpr float seconds = 0.55f;
        Engine::MoveLocalTo(Object(), place, seconds).SetEase(Engine::Ease::OutBack).SetDelay(delay);
        Engine::ScaleTo(Object(), Vector3::One, seconds).SetEase(Engine::Ease::OutBack).SetDelay(delay);
        // Outwards, to its own side.
        const Vector3 side = straight * Vector3::Up;
        Engine::CallAfter(delay + seconds * 0.4f, *this, [this, side] {
            end.Push(Vector3(side.x, 0, side.z) * (0.35f * height) + Vector3(0, 0, 0.01f));
        });
    }

protected:
    void FixedUpdate() override {
        // It bends at the rim rather than at its end, so it gives way more than a stem in a hand.
        constexpr StemPhysics physics{.followingForce = 0.03f, .physicsInertia = 0.9f, .amplitudeLimit = 0.3f};
        Engine::SceneObject& vase = *Object().Parent();
        const Vector3 stem = straight * (Vector3::Up * height);
        Vector3 swing =
            vase.WorldToLocalDirection(end.Follow(vase.LocalToWorld(Object().LocalPosition() + stem), physics));
        const float most = physics.amplitudeLimit * height, far = swing.Length();
        if (far > most) swing *= most / far;
        Object().SetLocalRotation(Base::Turn(stem, stem + swing) * straight);
    }

private:
    float height = 1;
    Base::Quaternion straight;
    StemEnd end;
};

} // namespace

Engine::SceneObject& AddProps(Pot& pot, const PropsDecorationAsset& asset, const PropsInfo& place, int segments) {
    auto& body = AddBody(pot, asset.id, asset.color, asset.glossiness);
    const float y = MiddleOf(pot, place, segments), radius = RadiusAt(pot, y);
    // It leans with the wall.
    const auto& shape = pot.Shape();
    const auto facing = shape.GetNormal(1 + static_cast<int>(y / shape.Height() * float(shape.Rows() - 1)));
    MeshBuilder builder(*body.mesh);
    for (int i = 0; i < asset.count; ++i) {
        const Vector3 way = Way(place.Angle + 360 * float(i) / float(asset.count));
        builder.AddTube(Drop(way * radius + Vector3::Up * y, Vector3::Up * facing.x - way * facing.y, asset.size / 2,
                             asset.stretch),
                        TubeSides);
    }
    return body.Object();
}

Engine::SceneObject& AddHandle(Pot& pot, const HandleDecorationAsset& asset, const HandleInfo& place, Color color) {
    auto& body = AddBody(pot, asset.id, color, 0.8f);
    const Vector3 way = Way(place.Angle);
    std::vector<Joint> line;
    constexpr int steps = 24;
    for (int i = 0; i <= steps; ++i) {
        const float share = float(i) / steps, angle = Base::Pi * share;
        const float y = std::clamp(place.Height + asset.height * (0.5f - share), 0.0f, pot.Shape().Height());
        // It begins inside the wall, and is fullest above its middle.
        const float off = std::sqrt(std::max(std::sin(angle), 0.0f)) * asset.reach * (1.15f - 0.3f * share) - 0.06f;
        const float wall = Base::Mix(RadiusAt(pot, place.Height + asset.height / 2),
                                     RadiusAt(pot, place.Height - asset.height / 2), share);
        line.push_back({way * (wall + off) + Vector3::Up * (y + 0.1f * asset.height * std::sin(angle)),
                        asset.thickness * (1.25f - 0.4f * std::sin(angle)),
                        {}});
    }
    MeshBuilder(*body.mesh).AddTube(line, TubeSides);
    return body.Object();
}

bool FitsHandle(const Pot& pot, const OrnamentSettings& settings, const Ornaments& there, int segments,
                const HandleDecorationAsset& asset, const HandleInfo& place) {
    const float half = asset.height / 2, low = place.Height - half, high = place.Height + half;
    if (low < 0 || high > pot.Shape().Height()) return false;
    if (std::abs(RadiusAt(pot, low) - RadiusAt(pot, high)) > settings.maxHandleLenght) return false;
    for (const PropsInfo& ring : there.Props) {
        const PropsDecorationAsset* known = Find(settings.Props, ring.Id);
        const float middle = MiddleOf(pot, ring, segments);
        const float reach = known ? known->size / 2 * known->stretch + asset.thickness / 2 : 0;
        if (std::min(std::abs(middle - low), std::abs(middle - high)) < reach) return false;
    }
    return std::ranges::none_of(there.Handles, [&](const HandleInfo& other) {
        const HandleDecorationAsset* known = Find(settings.Handles, other.Id);
        const bool isBeside = Base::Dot(Way(place.Angle), Way(other.Angle)) < 0.9f;
        return known && !isBeside && std::abs(place.Height - other.Height) < half + known->height / 2;
    });
}

Engine::SceneObject& AddDecor(Pot& pot, const PotterDecorAsset& asset) {
    Engine::SceneObject& root = pot.Object().AddChild(asset.id);
    const auto& contour = pot.Shape().Contour();
    const float mouth = *std::min_element(contour.begin() + std::ptrdiff_t(contour.size() / 2), contour.end());
    const float foot = pot.Shape().Height() * 0.45f;
    for (const auto& item : asset.items) {
        if (mouth < item.potRadiusLimit || !item.sprite || !item.sprite->texture) continue;
        const Engine::Sprite& sprite = *item.sprite;
        auto& body = root.AddChild(sprite.name).Add<Engine::MeshRenderer>();
        body.mesh = std::make_shared<Mesh>();
        const float height = item.height + pot.Shape().Height() - foot;
        const float half = height * sprite.pixelSize.x / sprite.pixelSize.y / 2;
        // Two pictures that cross, so that it can be seen from all sides.
        for (const float angle : {0.0f, 90.0f})
            MeshBuilder(*body.mesh, MeshBuilder::Old::Kept).AddNet(2, 2, [&](int x, int y) -> MeshBuilder::Corner {
                return {Way(angle) * (half * float(2 * x - 1)) + Vector3::Up * (height * float(y)),
                        -Vector3::Forward,
                        {float(x), float(y)},
                        {}};
            });
        body.SetMaterial(std::make_shared<Engine::Material>("Picture"));
        const auto picture = CutOut(sprite);
        picture->repeats = false;
        body.OwnMaterial().SetTexture("_MainTex", picture);
        body.Object().SetLocalPosition({std::min(item.offset, mouth * 0.6f), foot, 0});
        body.Object().SetLocalEuler({0, 0, -item.lean});
        body.Object().Add<SwingingDecor>().Begin(height);
    }
    root.SetLayerOfTree(pot.Object().Layer());
    return root;
}

void LetDecorJump(Engine::SceneObject& decor) {
    constexpr float between = 0.08f;
    float delay = 0;
    for (auto* item : decor.GetAllBelow<SwingingDecor>()) {
        item->Jump(delay);
        delay += between;
    }
}

Engine::SceneObject& AddLamp(Pot& pot, const PotterLampAsset& asset) {
    auto& body = AddBody(pot, asset.id, asset.color, 0.3f);
    MinigameGameplaySettings plain;
    plain.potStartingUnevenness = 0;
    TurningObjectParameters shape(plain, asset.shade.height);
    const auto rows = asset.shade.Rows(shape.Rows());
    for (int row = 1; row <= shape.Rows(); ++row) shape.SetRadius(row, rows[std::size_t(row)]);
    CylinderConstructorVariant(plain, MeshType::Plafond).Generate(shape, *body.mesh);
    for (auto& corner : body.mesh->ChangeCorners()) corner.color = Color::White;
    const Joint holder[] = {{{0, -0.12f, 0}, 0.03f, {}}, {{0, asset.shade.height * 0.6f, 0}, 0.03f, {}}};
    MeshBuilder(*body.mesh, MeshBuilder::Old::Kept).AddTube(holder, TubeSides);
    body.OwnMaterial().SetColor("_EmissionColor", asset.glow.WithAlpha(0));
    body.Object().SetLocalPosition({0, pot.Shape().Height() + 0.08f, 0});
    return body.Object();
}

void LightLamp(Pot& pot, Engine::SceneObject& lamp, const PotterLampAsset& asset) {
    const auto shine = [pot = Engine::Ref(&pot), &asset](Engine::MeshRenderer& body, float strength) {
        body.OwnMaterial().SetColor("_EmissionColor", (asset.glow * strength).WithAlpha(0));
        if (pot) pot->SetGlow((asset.glow * (strength * asset.finalStateLightRange)).WithAlpha(0));
    };
    // It flickers, flares up and burns steadily.
    static const Base::Curve light(
        {{0, 0, 0, 0}, {0.08f, 0.7f, 0, 0}, {0.14f, 0.1f, 0, 0}, {0.32f, 1.35f, 0, 0}, {0.8f, 1, 0, 0}});
    auto& body = *lamp.Get<Engine::MeshRenderer>();
    shine(body, 0);
    Engine::Animate(
        body, [](Engine::MeshRenderer&) { return 0.0f; },
        [shine](Engine::MeshRenderer& b, float time) { shine(b, light.At(time)); }, light.Duration(), light.Duration());
}

PlacedOrnaments Dress(Pot& pot, const OrnamentSettings& settings, const Ornaments& worn, int segments, Color glaze) {
    PlacedOrnaments placed;
    for (const PropsInfo& place : worn.Props) {
        const auto* asset = Find(settings.Props, place.Id);
        placed.props.emplace_back(asset ? &AddProps(pot, *asset, place, segments) : nullptr);
    }
    for (const HandleInfo& place : worn.Handles) {
        const auto* asset = Find(settings.Handles, place.Id);
        placed.handles.emplace_back(asset ? &AddHandle(pot, *asset, place, glaze) : nullptr);
    }
    const auto isKnown = [](const auto& assets, std::optional<int> index) {
        return index && *index >= 0 && std::size_t(*index) < assets.size();
    };
    if (isKnown(settings.FinalDecors, worn.decorID))
        placed.ornament = &AddDecor(pot, settings.FinalDecors[std::size_t(*worn.decorID)]);
    if (isKnown(settings.FinalLamps, worn.plafondID))
        placed.ornament = &AddLamp(pot, settings.FinalLamps[std::size_t(*worn.plafondID)]);
    return placed;
}

} // namespace QuonMinigames::Potter
