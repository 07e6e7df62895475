#pragma once

#include "base/Gradient.h"
#include "engine/drawing/Sprite.h"
#include "minigames/painting/strings/Contour.h"

namespace QuonMinigames::StringPull {

/// Colours for the string that the player can choose.
struct GradientVariant {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Base::Gradient gradient;
    void Describe(Base::Fields& f) { FIELDS(f, id, icon, gradient); }
};

struct RopeConfig {
    float radius = 0.3f;
    int segmentCount = 100;
    float segmentLength = 0.8f;
    Base::Gradient gradient;
    /// If there are exactly three, the player chooses one of them instead of `gradient`.
    std::vector<GradientVariant> gradientVariants;
    bool HasChoice() const { return gradientVariants.size() == 3; }
    void Describe(Base::Fields& f);
};

/// Shape of a string that is laid along a contour and pulled off again. There are no forces: the whole string follows
/// each movement of the hand at once. Its points are in a space whose ground is the canvas, and keep their distance
/// from each other.
class Rope {
public:
    /// At first, the string stands upright on the beginning of the contour.
    Rope(const RopeConfig& config, CanvasBounds bounds, const std::vector<Base::Vector3>& contour);

    /// Moves the upper end while the string is laid. The string follows the contour until this end is further than
    /// `dragAwayDistance` away from the last point that lies. From then on the player lays it freely.
    void Move(Base::Vector3 delta, float dragAwayDistance);
    /// Lays the next part of the string without the player: moves its upper end by `stepLength`.
    void PlaceAuto(float stepLength);

    /// Holds the string at a point, or where it is highest. Drag() moves this point.
    void Hold(int index) { currentSegmentIndex = index; }
    void HoldHighest();
    void Drag(Base::Vector3 delta);

    bool IsCompletelyPlaced() const { return isCompletelyPlaced; }
    bool IsCompletelyDragged() const { return layingSegmentCount == 0; }
    const std::vector<Base::Vector3>& Segments() const { return segments; }
    /// Returns the point that is held; while the string is laid, the last point that lies.
    int CurrentIndex() const { return currentSegmentIndex; }
    /// Returns the last point that lies on the canvas, or 0.
    int LastLyingIndex() const;
    /// Returns the start and the end of a movement that lays the next part of the string along the contour. `length` is
    /// the shortest movement, except at the end of the contour. If the string has left the contour, the movement starts
    /// at its upper end and leads back.
    std::pair<Base::Vector3, Base::Vector3> NextMove(float length) const;
    /// Returns the middles between neighbouring points, and one corner beyond each end.
    std::vector<Base::Vector3> Corners() const;
    /// Returns which points lay on the canvas before the last movement.
    const std::vector<bool>& LastLayingSegments() const { return lastLayingSegments; }

private:
    int LastIndex() const { return static_cast<int>(segments.size()) - 1; }
    Base::Vector3& At(int index) { return segments[std::size_t(index)]; }
    void Lay(int index, Base::Vector3 position);
    /// Returns the point of the contour that lies so many points ahead of the last one that the string has reached.
    Base::Vector3 Ahead(int points) const;
    struct Bend {
        Base::Vector3 p0, p1, p2, p3;
        Base::Vector3 Point(float t) const;
    };
    Bend BendFrom(int start, int count);
    void LayAlongContour(Base::Vector3 target, float dragAwayDistance);
    void LayFreely(Base::Vector3 target);
    void Raise(int start, int count);
    void LiftOverEdge();
    void DragTail();
    void FollowNeighbour(int index, int neighbour);
    void CheckRaisedPositions();

    const RopeConfig config;
    const CanvasBounds bounds;
    std::vector<Base::Vector3> segments, targetPositions; // points of the string, and of the contour
    /// Which points of the string lie on the canvas, now and before the last movement.
    std::vector<bool> layingSegments, lastLayingSegments;
    int currentSegmentIndex = 0, layingSegmentCount = 1;
    int nextTarget = -1;   // point of the contour to which PlaceAuto() leads; -1 = it was not called yet
    int reachedTarget = 0; // the last point of the contour on which the string lies
    bool moveAlongContour = true, isCompletelyPlaced = false;
    const float segmentsToRadius; // a quarter of a circle of n segments has n times this radius
};

} // namespace QuonMinigames::StringPull
