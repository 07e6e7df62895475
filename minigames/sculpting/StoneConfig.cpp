/*
 * Models a stone as convex pieces that know their neighbours, and works out what is left of it.
 * The generating constructor cuts a box into a boulder, scatters seeds in it, and cuts one copy of
 * the boulder per seed down to the part nearest to that seed. Breaking the stone later leaves the
 * geometry alone and sets isRemoved, from which visibility, remaining counts, loose pieces and ray
 * hits are derived on each call. Neighbours are indices into `pieces`, so the order of the pieces
 * must not change.
 */
#include "minigames/sculpting/StoneConfig.h"

#include "base/Random.h"
#include "minigames/framework/rendering/Figure.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::DigIt {

using Base::Vector3;
using Face = StoneConfigPiece::Face;

namespace {

struct Plane {
    Vector3 normal;
    float distance; // from the origin; Cut() removes what is farther out
    // Becomes the neighbour of the face that closes the cut.
    int behind = StoneConfigPiece::Outside;

    float Above(Vector3 point) const { return Base::Dot(normal, point) - distance; }
};

/// Cuts off everything above the plane, and closes the body with a new face.
void Cut(std::vector<Face>& body, const Plane& plane) {
    Face lid{{}, plane.normal, plane.behind};
    // Each face is clipped on its own, edge by edge. An edge that crosses the plane adds the
    // crossing point to its face and to the lid.
    for (Face& face : body) {
        std::vector<Vector3> kept;
        for (std::size_t i = 0; i < face.corners.size(); ++i) {
            const Vector3 from = face.corners[i], to = face.corners[(i + 1) % face.corners.size()];
            const float a = plane.Above(from), b = plane.Above(to);
            if (a <= 0) kept.push_back(from);
            // Past this line exactly one of a and b is above zero, so a - b can't be zero.
            if ((a <= 0) == (b <= 0)) continue;
            // With a = 1 and b = -3 the crossing lies a quarter of the way from `from` to `to`.
            kept.push_back(Base::Mix(from, to, a / (a - b)));
            lid.corners.push_back(kept.back());
        }
        face.corners = std::move(kept);
    }
    // Faces wholly above the plane have no corners left.
    std::erase_if(body, [](const Face& face) { return face.corners.size() < 3; });
    lid.PutInOrder(); // each cut face has added two points
    // A plane that misses the body gives a lid without corners, and the body stays as it was.
    if (lid.corners.size() >= 3) body.push_back(std::move(lid));
}

std::vector<Face> Box(float halfSize) {
    std::vector<Face> box(1);
    for (const auto [x, z] : {std::pair{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
        box[0].corners.emplace_back(float(x) * halfSize, halfSize, float(z) * halfSize);
    box[0].normal = Vector3::Up;
    for (std::size_t i = 0; i < 4; ++i) {
        const Vector3 a = box[0].corners[i], b = box[0].corners[(i + 1) % 4], down = Vector3::Up * (2 * halfSize);
        // The sum of an edge's two ends points out of that side: x, z of (-4, -4) and (4, -4) give
        // (0, -8), so the normal is -z.
        box.push_back({{a, b, b - down, a - down}, Vector3(a.x + b.x, 0, a.z + b.z).Normalized()});
    }
    Face floor{box[0].corners, -Vector3::Up};
    for (Vector3& corner : floor.corners) corner.y = -halfSize;
    box.push_back(floor);
    return box;
}

/// Returns the planes of a boulder around the figure, at random distances.
std::vector<Plane> Boulder(const std::vector<Vector3>& sculpture, const StoneShape& shape, Base::Random& random) {
    // Removes what is below y = 0, so the stone stands on that plane.
    std::vector<Plane> planes = {{-Vector3::Up, 0}};
    constexpr int count = 44;
    for (int i = 0; i < count; ++i) {
        // The directions wind down a spiral that covers the sphere evenly, with y from 0.977 to
        // -0.977.
        const float y = 1 - 2 * (float(i) + 0.5f) / count, angle = float(i) * 2.39996f; // the golden angle
        const float radius = std::sqrt(1 - y * y);
        const Vector3 direction =
            (Vector3(std::cos(angle) * radius, y, std::sin(angle) * radius) + random.PointInSphere() * 0.18f)
                .Normalized();
        if (direction.y < -0.35f) continue; // the stone has a flat foot
        // Starting at 0 keeps each plane on the outer side of the origin, even if the figure has
        // no point in this direction.
        float furthest = 0;
        for (const Vector3 point : sculpture) furthest = std::max(furthest, Base::Dot(direction, point));
        // The usual margin of 0.13 puts the plane about 0.06 to 0.16 beyond the figure.
        planes.push_back({direction, furthest + shape.margin * random.Float(0.45f, 1.2f)});
    }
    return planes;
}

} // namespace

// Sorts by the angle around the middle, measured from the first corner, so the order before
// doesn't matter. The normal sets the direction of the turn.
void Face::PutInOrder() {
    if (corners.size() < 3) return;
    Vector3 middle;
    for (const Vector3 corner : corners) middle += corner / float(corners.size());
    const Vector3 x = (corners[0] - middle).Normalized(), y = Base::Cross(normal, x);
    std::ranges::sort(corners, {}, [&](Vector3 corner) {
        return std::atan2(Base::Dot(corner - middle, y), Base::Dot(corner - middle, x));
    });
    const auto isSame = [](Vector3 a, Vector3 b) { return (a - b).Length() < 1e-4f; };
    const auto duplicates = std::ranges::unique(corners, isSame);
    corners.erase(duplicates.begin(), duplicates.end());
    // Twins at 180 degrees can get the angles pi and -pi, and so end up at opposite ends of the
    // list. If all corners coincide, the face becomes empty here.
    if (isSame(corners.front(), corners.back())) corners.pop_back();
}

void StoneConfigPiece::UpdatePosition() {
    std::size_t count = 0;
    Position = {};
    for (const Face& face : faces)
        for (const Vector3 corner : face.corners) {
            // A corner counts once for each face that has it.
            Position += corner;
            ++count;
        }
    // A piece without corners stays at the origin instead of dividing by zero.
    Position = Position / float(std::max<std::size_t>(count, 1));
}

StoneConfig::StoneConfig(std::vector<StoneConfigPiece> newPieces) : pieces(std::move(newPieces)) {
    for (StoneConfigPiece& piece : pieces) {
        piece.UpdatePosition();
        for (const Face& face : piece.faces)
            for (const Vector3 corner : face.corners) height = std::max(height, corner.y);
    }
}

StoneConfig::StoneConfig(const std::vector<Vector3>& sculpture, const StoneShape& shape,
                         const std::vector<float>& groupHeights) {
    // One generator serves the planes first and then the seeds, so an added or dropped draw
    // changes all that follows.
    Base::Random random(shape.seed);
    const auto planes = Boulder(sculpture, shape, random);
    std::vector<Face> boulder = Box(4);
    for (const Plane& plane : planes) Cut(boulder, plane);
    Vector3 low(1000, 1000, 1000), high = -low;
    for (const Face& face : boulder)
        for (const Vector3 corner : face.corners) {
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
        }
    height = high.y;

    // Distributes random seeds that keep their distance. Each piece is the part of the stone that is nearest to its
    // seed.
    std::vector<Vector3> seeds;
    while (static_cast<int>(seeds.size()) < shape.pieceCount) {
        Vector3 best;
        float bestGap = -1;
        // Takes the best of nine points: the one whose nearest earlier seed is furthest away. For
        // the first seed all gaps are equal, so the first point wins.
        for (int tries = 0; tries < 9;) {
            const Vector3 point(random.Float(low.x, high.x), random.Float(low.y, high.y), random.Float(low.z, high.z));
            // The box from low to high also holds space outside the stone. Points there don't
            // count as tries, so `best` is a point in the stone.
            if (std::ranges::any_of(planes, [&](const Plane& plane) { return plane.Above(point) > 0; })) continue;
            ++tries;
            float gap = std::numeric_limits<float>::max();
            for (const Vector3 seed : seeds) gap = std::min(gap, (seed - point).Length());
            if (gap <= bestGap) continue;
            best = point;
            bestGap = gap;
        }
        seeds.push_back(best);
    }
    for (std::size_t i = 0; i < seeds.size(); ++i) {
        std::vector<std::pair<float, std::size_t>> otherSeeds;
        for (std::size_t j = 0; j < seeds.size(); ++j)
            if (j != i) otherSeeds.emplace_back((seeds[j] - seeds[i]).Length(), j);
        std::ranges::sort(otherSeeds);
        StoneConfigPiece piece;
        piece.faces = boulder;
        for (const auto& [distance, j] : otherSeeds) {
            float radius = 0;
            for (const Face& face : piece.faces)
                for (const Vector3 corner : face.corners) radius = std::max(radius, (corner - seeds[i]).Length());
            // The plane between two seeds lies half their distance away. With a radius of 0.2, a
            // seed beyond 0.4 can't cut off anything, nor can the later ones, which are no nearer.
            if (distance > 2 * radius) break;
            const Vector3 direction = (seeds[j] - seeds[i]) / distance;
            Cut(piece.faces, {direction, Base::Dot(direction, (seeds[i] + seeds[j]) / 2), static_cast<int>(j)});
        }
        piece.UpdatePosition();
        // Read after the last cut, because a later cut can remove the face towards an earlier
        // neighbour.
        for (const Face& face : piece.faces)
            if (face.neighbour >= 0) piece.NeighbourIndices.push_back(face.neighbour);
        // With heights 0.6, 0.3, 0 and a stone of height 1, a piece at 0.4 is below 0.6 but not
        // below 0.3, and gets group 1. The last group takes all that is lower, so its own height
        // isn't read.
        while (std::size_t(piece.group) + 1 < groupHeights.size() &&
               piece.Position.y < groupHeights[std::size_t(piece.group)] * height)
            ++piece.group;
        pieces.push_back(std::move(piece));
    }
    for (const Vector3 point : sculpture) {
        // The nearest seed also names the piece around the point, since pieces are stored in the
        // order of their seeds.
        const auto nearest = std::ranges::min_element(seeds, {}, [&](Vector3 seed) { return (seed - point).Length(); });
        pieces[std::size_t(nearest - seeds.begin())].touchesSculpture = true;
    }
}

// The average corner decides, so a piece across the border of the region belongs to one side as a
// whole.
void StoneConfig::SetGroup(const Figure& region, int group) {
    for (StoneConfigPiece& piece : pieces)
        if (region.Distance(piece.Position) < 0) piece.group = group;
}

// Includes removed pieces, so the total stays the same while the group is being broken.
int StoneConfig::CountOfGroup(int group) const {
    return static_cast<int>(std::ranges::count_if(
        pieces, [&](const StoneConfigPiece& piece) { return piece.group == group && piece.isCounted; }));
}

int StoneConfig::RemainingOfGroup(int group) const {
    return static_cast<int>(std::ranges::count_if(pieces, [&](const StoneConfigPiece& piece) {
        return piece.group == group && piece.isCounted && !piece.isRemoved;
    }));
}

bool StoneConfig::IsVisible(const StoneConfigPiece& piece, const Face& face) const {
    const auto isRemoved = [this](int index) { return pieces[std::size_t(index)].isRemoved; };
    // It isn't stored which neighbour is behind an inner face, so the face shows once any of them
    // is gone. This test must come before the last line, as -2 is no index.
    if (face.neighbour == StoneConfigPiece::Inside) return std::ranges::any_of(piece.NeighbourIndices, isRemoved);
    return face.neighbour == StoneConfigPiece::Outside || isRemoved(face.neighbour);
}

// Covers what the other methods take for granted: IsVisible() and GetNotConnectedPiecesIndices()
// use neighbours as indices, and Hit() reads the first corner of each face.
Base::Result<> StoneConfig::Check() const {
    const int count = static_cast<int>(pieces.size());
    const auto isPiece = [count](int index) { return index >= 0 && index < count; };
    for (const StoneConfigPiece& piece : pieces) {
        const bool areFaces = std::ranges::all_of(piece.faces, [&](const Face& face) {
            return face.corners.size() >= 3 && face.neighbour >= StoneConfigPiece::Inside && face.neighbour < count;
        });
        if (!areFaces || !std::ranges::all_of(piece.NeighbourIndices, isPiece))
            return Base::Error{"a piece of the stone has an invalid face or neighbour", ""};
    }
    const auto isCorner = [this](std::uint32_t index) { return index < abstractSculpture.corners.size(); };
    if (abstractSculpture.triangles.size() % 3 != 0 || !std::ranges::all_of(abstractSculpture.triangles, isCorner))
        return Base::Error{"the figure in the stone has invalid triangles", ""};
    return {};
}

std::vector<int> StoneConfig::GetNotConnectedPiecesIndices() const {
    std::vector<bool> isHeld(pieces.size());
    std::vector<std::size_t> pending;
    const auto markHeld = [&](std::size_t i) {
        if (pieces[i].isRemoved || isHeld[i]) return;
        // Marking on entry puts each piece into `pending` at most once, so loops of neighbours
        // end.
        isHeld[i] = true;
        pending.push_back(i);
    };
    // If A touches the figure and B links A to C, removing B leaves C unmarked, and so loose.
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (pieces[i].touchesSculpture) markHeld(i);
    while (!pending.empty()) {
        const std::size_t i = pending.back();
        pending.pop_back();
        for (const int neighbour : pieces[i].NeighbourIndices) markHeld(std::size_t(neighbour));
    }
    std::vector<int> loose;
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (!pieces[i].isRemoved && !isHeld[i]) loose.push_back(static_cast<int>(i));
    return loose;
}

std::optional<Vector3> StoneConfig::Hit(const Engine::Ray& ray) const {
    float nearest = std::numeric_limits<float>::max();
    for (const StoneConfigPiece& piece : pieces) {
        if (piece.isRemoved) continue;
        // Positions along the ray between which it is inside the piece. `leave` starts at the best
        // hit so far, which rules out pieces behind it; `enter` starts at 0, which rules out those
        // behind the origin.
        float enter = 0, leave = nearest;
        for (const Face& face : piece.faces) {
            const float slope = Base::Dot(face.normal, ray.direction);
            const float distance = Base::Dot(face.normal, face.corners[0] - ray.origin);
            // A ray straight down from y = 3 meets a top at y = 1 with slope -1 and distance -2,
            // so it enters at 2. A ray parallel to a face and outside it gets leave = -1, which no
            // `enter` can be below.
            if (slope < 0)
                enter = std::max(enter, distance / slope);
            else if (slope > 0)
                leave = std::min(leave, distance / slope);
            else if (distance < 0)
                leave = -1;
        }
        if (enter < leave) nearest = enter;
    }
    if (nearest == std::numeric_limits<float>::max()) return std::nullopt;
    return ray.At(nearest);
}

} // namespace QuonMinigames::DigIt
