/*
 * Shows a stone as one mesh and lets its pieces break off and fly away. A blow marks pieces as
 * removed, gives each its own scene object, and rebuilds the mesh without them. Update() then
 * releases the waiting pieces in small batches, moves those in flight, and lets them bounce off
 * each other and the rest of the stone. Init() must come first, as the other methods use the
 * stone, the settings and the material it sets. The stone and its collision balls are in local
 * space, while released pieces move in world space.
 */
#include "minigames/sculpting/StoneController.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::DigIt {

using Base::Vector3;

namespace {

/// Adds one triangle for each edge. Texture coordinates: u = distance from the edge, v = 1 for the outside of the
/// stone, 2 where it is broken.
void AddFace(const StoneConfigPiece::Face& face, Vector3 origin, float light, float stoneHeight, Engine::Mesh& mesh) {
    // Each edge forms a triangle with the middle. Vertices aren't shared, because u at the middle
    // differs from edge to edge.
    Vector3 middle;
    for (const Vector3 corner : face.corners) middle += corner / float(face.corners.size());
    auto& corners = mesh.ChangeVertices();
    auto& triangles = mesh.ChangeTriangles();
    for (std::size_t i = 0; i < face.corners.size(); ++i) {
        const Vector3 a = face.corners[i], b = face.corners[(i + 1) % face.corners.size()];
        const float edgeDistance = Base::Cross((b - a).Normalized(), middle - a).Length();
        for (const auto& [point, u] : {std::pair{a, 0.0f}, {b, 0.0f}, {middle, edgeDistance}}) {
            // Darkens the foot of the stone: 0.65 at y = 0, 0.825 at 0.125, and 1 from 0.25
            // upwards. It uses the place in the stone, not the one relative to `origin`, so a
            // piece keeps its shading when it breaks off.
            const float nearGround = 0.65f + 0.35f * Base::Clamp01(point.y / 0.25f);
            triangles.push_back(static_cast<std::uint32_t>(corners.size()));
            corners.push_back({point - origin,
                               face.normal,
                               {u, face.neighbour == StoneConfigPiece::Outside ? 1.0f : 2.0f},
                               {0, light * nearGround, point.y / stoneHeight, 1}});
        }
    }
}

/// Returns the brightness of a face: broken stone is lighter than the outside, and each piece differs a little.
float LightOf(const StoneConfigPiece::Face& face, std::size_t piece) {
    // The term piece * 7 % 5 gives 0, 2, 4, 1, 3 for pieces 0 to 4, so consecutive pieces differ
    // by at least one step of 0.025.
    return (face.neighbour == StoneConfigPiece::Outside ? 0.86f : 0.97f) - 0.025f * float(piece * 7 % 5);
}

Ball BallOf(const StoneConfigPiece& piece) {
    constexpr float tightness = 0.7f; // corners stand out of the ball
    float furthest = 0;
    for (const auto& face : piece.faces)
        for (const Vector3 corner : face.corners) furthest = std::max(furthest, (corner - piece.Position).Length());
    return {piece.Position, furthest * tightness};
}

} // namespace

void StoneController::Init(StoneConfig newStone, const MinigameGameplaySettings& newSettings,
                           std::size_t newStageCount) {
    stone.emplace(std::move(newStone));
    // Just the address is kept, so the settings must outlive this component.
    settings = &newSettings;
    stageCount = static_cast<int>(newStageCount);
    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.mesh = std::make_shared<Engine::Mesh>();
    // SetMaterial() changes this material later, and CutPieces() shares it with the broken pieces.
    body.SetMaterial(StoneLook::NewMaterial());
    RegenerateMesh();
}

void StoneController::SetMaterial(const SculptureMaterialAsset& asset) {
    Engine::Material& material = *Object().Get<Engine::MeshRenderer>()->SharedMaterial();
    asset.Outer().ApplyTo(material);
    asset.Inner().ApplyTo(material, true);
    if (!stoneBrokeFX) return;
    // The particles blend from a slightly lightened outer colour to a much paler inner one.
    stoneBrokeFX->colorFrom = Base::Mix(asset.Outer().color, Base::Color::White, 0.25f).WithAlpha(1);
    stoneBrokeFX->colorTo = Base::Mix(asset.Inner().color, Base::Color::White, 0.7f).WithAlpha(1);
}

void StoneController::RegenerateMesh() {
    Engine::Mesh& mesh = *Object().Get<Engine::MeshRenderer>()->mesh;
    mesh.ChangeVertices().clear();
    mesh.ChangeTriangles().clear();
    // The balls for PushApart() are rebuilt with the mesh, so both describe the same remaining
    // pieces.
    remainingBalls.clear();
    for (std::size_t i = 0; i < stone->Pieces().size(); ++i) {
        const StoneConfigPiece& piece = stone->Pieces()[i];
        if (piece.isRemoved) continue;
        remainingBalls.push_back(BallOf(piece));
        // Hidden faces are left out, and appear when a later call finds the piece behind them
        // gone.
        for (const auto& face : piece.faces)
            if (stone->IsVisible(piece, face)) AddFace(face, {}, LightOf(face, i), stone->Height(), mesh);
    }
}

std::optional<Vector3> StoneController::HitPoint(const Engine::Ray& ray) const {
    // The result is in the space of the stone; callers convert it to world space.
    return stone->Hit({Object().WorldToLocal(ray.origin), Object().WorldToLocalDirection(ray.direction)});
}

bool StoneController::KickTheStone(const Engine::Ray& ray, float tapRadius) {
    const auto point = HitPoint(ray);
    return point && KickTheStone(Object().LocalToWorld(*point), tapRadius);
}

bool StoneController::KickTheStone(Vector3 point, float tapRadius) {
    std::vector<int> pieces;
    for (std::size_t i = 0; i < stone->Pieces().size(); ++i) {
        const StoneConfigPiece& piece = stone->Pieces()[i];
        // Pieces of other stages resist the blow, even within the radius.
        if (piece.isRemoved || piece.group != stage) continue;
        if ((Object().LocalToWorld(piece.Position) - point).Length() <= tapRadius)
            pieces.push_back(static_cast<int>(i));
    }
    // A blow that reaches no piece of the stage changes nothing, and pieces in the air aren't hit
    // either.
    if (pieces.empty()) return false;
    Vector3 middle;
    for (const int piece : pieces) middle += stone->Pieces()[std::size_t(piece)].Position / float(pieces.size());
    // The blow comes from below the stone, so that the pieces leap up.
    const Vector3 center(middle.x, Object().Get<Engine::MeshRenderer>()->mesh->GetBounds().min.y, middle.z);
    // Comes after the centre is worked out, because it rebuilds the mesh whose bounds give the
    // lowest point.
    CutPieces(pieces, center);
    for (StonePiece& piece : brokenPieces) // also hits pieces in the air
        if (piece.age > 0 && piece.object && (piece.object->Position() - point).Length() <= tapRadius)
            Throw(piece, center);
    if (stoneBrokeFX) {
        stoneBrokeFX->Object().SetPosition(Object().LocalToWorld(middle));
        stoneBrokeFX->Play();
    }
    return true;
}

std::optional<Vector3> StoneController::PointToKick(Vector3 eye) const {
    const Vector3 from = Object().WorldToLocal(eye);
    // Half the radius leaves room for error: a blow at the point that the ray hits still reaches
    // the centre of the piece.
    const float tolerance = settings->tapRadius / 2; // a blow beside the exact point still breaks the piece
    const auto& pieces = stone->Pieces();
    const auto distance = [&](int piece) { return (pieces[std::size_t(piece)].Position - from).Length(); };
    const auto canBeHit = [&](int index) {
        const StoneConfigPiece& piece = pieces[std::size_t(index)];
        if (piece.isRemoved || piece.group != stage) return false;
        // Aims from the eye at the centre of the piece. If another piece is in the way, the hit
        // usually lies too far from that centre.
        const auto hit = stone->Hit({from, (piece.Position - from).Normalized()});
        return hit && (Object().LocalToWorld(*hit) - Object().LocalToWorld(piece.Position)).Length() <= tolerance;
    };
    int nearest = -1;
    // The cheap comparison of distances comes first, so the ray is tested just for pieces that
    // could become the nearest.
    for (int i = 0; i < std::ssize(pieces); ++i)
        if ((nearest < 0 || distance(i) < distance(nearest)) && canBeHit(i)) nearest = i;
    if (nearest < 0) return std::nullopt;
    return Object().LocalToWorld(pieces[std::size_t(nearest)].Position);
}

// Removes a piece at once, with all that it alone connected to the figure, and returns their
// indices with the given one first. Unlike CutPieces(), it makes no flying bodies.
std::vector<int> StoneController::CutPiece(int piece) {
    std::vector<int> cut = {piece};
    stone->RemoveStoneConfigPiece(piece);
    std::ranges::copy(stone->GetNotConnectedPiecesIndices(), std::back_inserter(cut));
    for (const int loose : cut) stone->RemoveStoneConfigPiece(loose);
    RegenerateMesh();
    return cut;
}

void StoneController::CutPieces(std::vector<int> pieces, Vector3 explosionCenter) {
    // The flags must be set before RegenerateMesh() below, or the pieces would show both in the
    // stone and on their own.
    for (const int piece : pieces) stone->RemoveStoneConfigPiece(piece);
    // The outermost pieces leave first.
    std::ranges::sort(pieces, std::ranges::greater(), [&](int piece) {
        const Vector3 position = stone->Pieces()[std::size_t(piece)].Position;
        return std::hypot(position.x, position.z);
    });
    // The order matters, since ReleasePieces() goes through brokenPieces from the front and stops
    // at its quota.
    for (const int index : pieces) {
        const StoneConfigPiece& piece = stone->Pieces()[std::size_t(index)];
        auto& body = Object().AddChild("Piece").Add<Engine::MeshRenderer>();
        body.SetMaterial(Object().Get<Engine::MeshRenderer>()->SharedMaterial());
        body.mesh = std::make_shared<Engine::Mesh>();
        // All faces are needed here, as a tumbling piece shows its hidden sides too. The mesh is
        // built around the centre of the piece, so that it turns about that point.
        for (const auto& face : piece.faces)
            AddFace(face, piece.Position, LightOf(face, std::size_t(index)), stone->Height(), *body.mesh);
        body.Object().SetLocalPosition(piece.Position);
        const auto& [low, high] = body.mesh->GetBounds();
        // The size of the bounds stands in for the mass. It is at least 0.01 because Throw()
        // divides by it.
        brokenPieces.push_back({.object = &body.Object(),
                                .speed = {},
                                .axis = random.PointInSphere().Normalized(),
                                .explosionCenter = explosionCenter,
                                .radius = BallOf(piece).radius,
                                .mass = std::max((high - low).Length(), 0.01f)});
    }
    RegenerateMesh();
}

void StoneController::ReleasePieces() {
    // After a skip all waiting pieces leave at once, and none of them is solid, which spares the
    // collisions.
    int remaining = isSkipped ? static_cast<int>(brokenPieces.size()) : settings->PieceKickInOneFrame;
    for (StonePiece& piece : brokenPieces) {
        // The quota is used up just by waiting pieces, as the second test isn't reached for the
        // others.
        if (piece.age != Waiting || remaining-- <= 0) continue;
        piece.age = 0;
        // A chance of 100 makes each piece solid.
        piece.isSolid = !isSkipped && random.Integer(0, 100) <= settings->ColliderEnableChance;
        piece.object->SetParent(nullptr, Engine::Keep::World); // no longer turns with the table
        Throw(piece, piece.explosionCenter);
    }
}

void StoneController::Throw(StonePiece& piece, Vector3 explosionCenter) const {
    // Lowering the origin of the blow makes the throw steeper.
    const Vector3 from = Object().LocalToWorld(explosionCenter) - Vector3::Up * settings->explosionUpwards;
    // Adds to the current speed, so repeated blows build up. A force of 2 gives a piece of mass
    // 0.5 a speed of 4.
    piece.speed += (piece.object->Position() - from).Normalized() * (settings->forceBrokePieces / piece.mass);
}

void StoneController::MovePieces(float seconds, float tableRotation) {
    constexpr float gravity = 7.5f, bounce = 0.35f, tolerance = 0.02f, tableRadius = 0.8f;
    const Base::Curve& scale = settings->brokePiecesScaleOverLifetime;
    const Vector3 middle = Object().Position();
    const auto rotation = Base::Quaternion::About(Vector3::Up, tableRotation);
    for (StonePiece& piece : brokenPieces) {
        if (piece.age == Waiting) continue;
        piece.age += seconds;
        Engine::SceneObject& object = *piece.object;
        // In a long frame the factor could drop below 0 and reverse the flight: a drag of 2 over
        // 0.6 seconds gives -0.2, which becomes 0.
        piece.speed *= std::max(1 - settings->piecedRigidbodyDrag * seconds, 0.0f);
        piece.speed.y -= gravity * seconds;
        Vector3 position = object.Position() + piece.speed * seconds;
        const float tableTop = middle.y + 0.05f;
        const bool isAboveTable =
            piece.isSolid && std::hypot(position.x - middle.x, position.z - middle.z) < tableRadius;
        // Catches pieces that sink into the table from above. The limit of 0.2 keeps a piece that
        // is already well below the top from being lifted onto it.
        if (isAboveTable && position.y < tableTop && position.y > tableTop - 0.2f && piece.speed.y < 0) {
            position.y = tableTop;
            // A fall at speed 2 rebounds at 0.7, and the sideways speed drops to 35 percent as
            // well.
            piece.speed = Vector3(piece.speed.x, -piece.speed.y, piece.speed.z) * bounce;
        }
        // A piece that rests on the table is carried around by its rotation.
        if (isAboveTable && std::abs(position.y - tableTop) < tolerance)
            position = middle + rotation * (position - middle);
        object.SetPosition(position);
        // The spin follows the speed: at speed 2 a piece turns 180 degrees per second.
        object.SetRotation(Base::Quaternion::About(piece.axis, 90 * piece.speed.Length() * seconds) *
                           object.Rotation());
        // A released piece has no parent any more, so the scale of the stone has to be applied by
        // hand.
        object.SetLocalScale(Object().Scale() * scale.At(piece.age));
        if (piece.age >= scale.Duration()) object.Destroy();
    }
    // Destroyed objects read as null here. Erasing after the loop keeps its iteration valid, and
    // lets PushApart() use each object without a test.
    std::erase_if(brokenPieces, [](const StonePiece& piece) { return !piece.object; });
}

void StoneController::PushApart() {
    constexpr float bounce = 0.5f;
    std::vector<StonePiece*> flying;
    std::vector<Ball> balls;
    for (StonePiece& piece : brokenPieces) {
        if (piece.age == Waiting || !piece.isSolid) continue;
        flying.push_back(&piece);
        // The ball shrinks with the piece as it ages.
        balls.push_back({piece.object->Position(), piece.radius * piece.object->LocalScale().x});
    }
    if (flying.empty()) return;
    const float scale = Object().Scale().x;
    // Flying pieces come first in the list, so an index below flying.size() means a flying piece,
    // and a higher one the stone.
    for (const Ball& ball : remainingBalls) balls.push_back({Object().LocalToWorld(ball.place), ball.radius * scale});
    ForEachCollision(balls, flying.size(), [&](std::size_t i, std::size_t j, Vector3 direction, float) {
        StonePiece& a = *flying[i];
        StonePiece* b = j < flying.size() ? flying[j] : nullptr; // null = part of the remaining stone
        const float closingSpeed = Base::Dot(a.speed - (b ? b->speed : Vector3()), direction);
        // The two are already moving apart, and an impulse would pull them together again.
        if (closingSpeed <= 0) return;
        // At a closing speed of 2 the impulse is 3. Two flying pieces take 1.5 each and part at
        // speed 1; against the stone, which can't move, the piece takes all of it.
        const Vector3 impulse = direction * (closingSpeed * (1 + bounce));
        a.speed -= b ? impulse / 2 : impulse;
        if (b) b->speed += impulse / 2;
    });
}

void StoneController::Update() {
    // The angle is stored before the early return, so turns without broken pieces don't add up to
    // a jump later. The remainder handles the wrap: from 350 to 10 degrees the difference of -340
    // becomes 20.
    const float angle = Object().Euler().y,
                tableRotation = std::remainder(angle - std::exchange(lastAngle, angle), 360.0f);
    if (!stone || brokenPieces.empty()) return;
    const bool isAnyWaiting = std::ranges::find(brokenPieces, Waiting, &StonePiece::age) != brokenPieces.end();
    const int frame = isAnyWaiting ? frameCount++ : 0;
    // With a KickPerFrame of 3, batches leave at counts 3, 6 and so on. The count advances just
    // while pieces wait, and the lower limit of 1 avoids a division by zero.
    if (frame > 0 && frame % std::max(settings->KickPerFrame, 1) == 0) ReleasePieces();
    MovePieces(Engine::App().clock.Delta(), tableRotation);
    PushApart();
}

float StoneController::GetCurrentSculptingStageProgress() const {
    const int total = stage < 0 ? 0 : stone->CountOfGroup(stage);
    // With 20 counted pieces, 5 of them left, the progress is 0.75. A stage without counted
    // pieces, or no stage at all, counts as complete.
    return total > 0 ? 1 - float(stone->RemainingOfGroup(stage)) / float(total) : 1;
}

void StoneController::CompleteCurrentSculptingStage() {
    if (stage < 0) return;
    // Takes the uncounted pieces of the stage too, so nothing of it stays behind.
    std::vector<int> remaining;
    for (std::size_t i = 0; i < stone->Pieces().size(); ++i)
        if (!stone->Pieces()[i].isRemoved && stone->Pieces()[i].group == stage)
            remaining.push_back(static_cast<int>(i));
    // After the last stage the value is -1, which ends the loop in RemoveAll().
    stage = stage + 1 < stageCount ? stage + 1 : -1;
    CutPieces(remaining, {});
}

void StoneController::RemoveAll() {
    while (stage >= 0) CompleteCurrentSculptingStage();
    // Completing the stages has turned their pieces into objects that wait for release; they are
    // destroyed here before Update() can throw them.
    for (StonePiece& piece : brokenPieces) piece.object->Destroy();
    brokenPieces.clear();
}

} // namespace QuonMinigames::DigIt
