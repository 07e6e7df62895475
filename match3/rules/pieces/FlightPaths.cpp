#include "match3/rules/pieces/FlightPaths.h"

#include "match3/rules/composition/RulesSettings.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

using namespace FixedMath;

namespace {

constexpr Fixed FullTurn = PI * 2;

/// Returns the same angle in the range from 0 to a full turn.
Fixed Normalize(Fixed angle) {
    const Fixed remainder = angle % FullTurn;
    return angle > 0 ? remainder : remainder + FullTurn;
}

FixedVector2 TurnLeft(FixedVector2 v) { return {-v.Y, v.X}; }
Fixed Dot(FixedVector2 a, FixedVector2 b) { return a.X * b.X + a.Y * b.Y; }
FixedVector2 Turned(FixedVector2 v, Fixed angle) { return v * Cos(angle) + TurnLeft(v) * Sin(angle); }

/// Returns an arc that turns left or right from one angle to the other, past the angle 0 if necessary.
std::shared_ptr<CircePath> Arc(FixedVector2 center, Fixed radius, Fixed from, Fixed to, bool isLeft) {
    if (isLeft && to < from) to += FullTurn;
    if (!isLeft && to > from) to -= FullTurn;
    return std::make_shared<CircePath>(center, radius, from, to);
}

/// Returns the arc that starts at `from` in the direction `alpha`. It ends about when the target lies ahead; `beta`
/// makes it longer by that angle, or shorter if it is negative.
std::shared_ptr<CircePath> Turn(FixedVector2 from, FixedVector2 to, Fixed alpha, Fixed beta, Fixed linear,
                                Fixed angular) {
    const Fixed side = Sign(angular);
    Fixed radius = Abs(linear / angular);
    const FixedVector2 center = from + side * TurnLeft(DirectionOf(alpha)) * radius;
    const FixedVector2 toTarget = to - center;
    if (toTarget.Length() < radius) {
        Debug::Warning("SeekerPath: distance less than radius");
        radius = toTarget.Length();
    }
    const Fixed theta = AngleOf(toTarget) + PI;
    return Arc(center, radius, Normalize(alpha - PI / 2 * side),
               Normalize(theta + PI - side * (Cos(radius / toTarget.Length()) - beta)), side > 0);
}

/// Returns the arc that starts at `from` in the direction `alpha` and ends at the target.
std::shared_ptr<CircePath> FinalArc(FixedVector2 from, FixedVector2 to, Fixed alpha) {
    const Fixed heading = Normalize(alpha);
    const FixedVector2 toTarget = to - from;
    const bool isLeft = Cos(heading) * toTarget.Y > Sin(heading) * toTarget.X;
    const Fixed b = Normalize(AngleOf(toTarget)) - Normalize(heading) - PI / 2;
    const Fixed radius = Abs(toTarget.Length() / 2 / Cos(b));
    const FixedVector2 forward = (toTarget / 2).Normalized();
    const FixedVector2 sideways = FixedVector2(forward.Y, -forward.X) * Fixed(isLeft ? 1 : -1);
    const FixedVector2 center = from + toTarget / 2 + sideways * radius * Sin(b);
    return Arc(center, radius, Normalize(AngleOf(from - center)), Normalize(AngleOf(to - center)), isLeft);
}

} // namespace

FixedVector2 Bezier4Path::GetPos(Fixed t) const {
    const Fixed rest = Fixed(1) - t;
    return rest * rest * rest * p0 + Fixed(3) * rest * rest * t * p1 + Fixed(3) * rest * t * t * p2 + t * t * t * p3;
}

FixedVector2 Bezier4Path::GetDir(Fixed t) const {
    const Fixed rest = Fixed(1) - t;
    return Fixed(3) * rest * rest * (p1 - p0) + Fixed(6) * rest * t * (p2 - p1) + Fixed(3) * t * t * (p3 - p2);
}

SeekerPath SeekerPath::GetPath(const SeekerFlight& f) {
    const Fixed start = f.AngleStart * Deg2Rad, angular = f.Angular * Deg2Rad;
    const Fixed radius = Abs(f.Linear / angular), side = Sign(f.Angular);
    ComplexPath path({std::make_shared<PointPath>(f.From, DirectionOf(start), f.Linear * f.Delay)});
    Fixed ahead = f.Offset;
    if (f.ComboCount > 1) {
        const Fixed comboAngle = FullTurn * f.ComboIndex / f.ComboCount;
        path.Add(std::make_shared<HelixPath>(f.From, comboAngle, radius, side * PI));
        path.Add(
            std::make_shared<CircePath>(f.From, radius, comboAngle + side * PI, comboAngle + side * (PI + PI / 3)));
        ahead = f.Offset / 100;
    }
    path.Add(CreateLine(LastPos(path), f.To, LastAngle(path), radius, ahead, angular));
    path.Add(Turn(LastPos(path), f.To, LastAngle(path), f.AngleEnd * Deg2Rad, f.Linear, angular));
    const Fixed keyframe = path.GetLength();
    path.Add(FinalArc(LastPos(path), f.To, LastAngle(path)));
    return {std::make_shared<ComplexPath>(std::move(path)), keyframe};
}

namespace {

/// Returns an initial direction to one side of the direct line: away from an edge that is near, or else to a random
/// side.
FixedVector2 ChooseStart(Game& game, Fixed angle, FixedVector2 from, FixedVector2 ahead) {
    constexpr Fixed Near(3, 2), Right = 9, Top = 11; // the edges of the screen, whatever the size of the board
    const FixedVector2 left = Turned(ahead, angle), right = Turned(ahead, -angle);
    const Fixed toRight = Right - from.X, toTop = Top - from.Y;
    const Fixed horizontalGap = Min(from.X, toRight), verticalGap = Min(from.Y, toTop);
    if (Min(horizontalGap, verticalGap) >= Near) return game.GetRandom(0, 1000) % 2 == 1 ? left : right;
    const FixedVector2 inwards = horizontalGap < verticalGap ? FixedVector2(from.X < toRight ? 1 : -1, 0)
                                                             : FixedVector2(0, from.Y < toTop ? 1 : -1);
    return Dot(inwards, left) > Dot(inwards, right) ? left : right;
}

/// Returns the last control point of the curve. A flight that starts far off the direct line reaches the target from
/// the side, in a loop.
FixedVector2 LastHandle(const HelicopterPath2Settings& settings, FixedVector2 from, FixedVector2 to,
                        FixedVector2 start) {
    const FixedVector2 toTarget = to - from;
    const Fixed deviation = Acos(Clamp(-1, 1, Dot(start, toTarget.Normalized()))) / PI;
    const int loops = (deviation * settings.FlyTrajectoryLoopScale()).ToInt();
    if (loops < 1) return to;
    const FixedVector2 sideways = TurnLeft(toTarget) * loops;
    return Dot(sideways, start) >= 0 ? to + sideways : to - sideways;
}

} // namespace

std::shared_ptr<const IPath> HelicopterPath2(Game& game, const HelicopterPath2Settings& settings,
                                             const HelicopterFlight& f) {
    constexpr int Samples = 50;
    const FixedVector2 toTarget = f.To - f.From;
    // Each flight draws this random number, even if its initial direction is given: later draws of the game depend on
    // it. Only a 0 chooses the smaller angle.
    const Fixed angle = (game.GetRandom(0, 1000) ? settings.MaxStartAngle() : settings.MinStartAngle()) * Deg2Rad;
    const FixedVector2 start = f.StartVector == FixedVector2::Zero
                                   ? ChooseStart(game, angle, f.From, toTarget.Normalized())
                                   : f.StartVector.Normalized();
    const Bezier4Path curve(f.From, f.From + start * toTarget.Length(), LastHandle(settings, f.From, f.To, start),
                            f.To);
    auto path = std::make_shared<ComplexPath>(std::vector<PathPart>());
    if (f.Delay > 0) path->Add(std::make_shared<PointPath>(f.From, -toTarget, f.Delay));
    path->Add(std::make_shared<TwoSpeedLerpPath>(curve, settings.FlySpeedFirst(), settings.FlySpeedSecond(),
                                                 settings.FlyAcceleration(), f.StartSpeed, 1,
                                                 settings.FlyFinishMinLength(), Samples));
    return path;
}

} // namespace Puzzle::Match3
