#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Fields.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Material;
struct Clip;
} // namespace Engine

namespace QuonMinigames::Potter {

/// What a body on the wheel is like below and inside: a vessel with a floor (`Cap` as well), one that is open below, or
/// solid wood.
enum class MeshType : std::uint8_t { Classic, Plafond, Cap, Turning };
ENUM_NAMES(MeshType, Classic, Plafond, Cap, Turning);

/// How the outline of a wanted shape comes, glows and goes. A curve takes as many seconds as the time of its last key,
/// and is read at the share of them that has passed.
struct ContourTemplateConfig {
    Base::Color showingColor{1, 1, 0.9f, 0}, workingColor{1, 0.93f, 0.55f, 0.9f}, hidingColor{1, 1, 0.85f, 0};
    Base::Curve showAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.7f, 1});
    Base::Curve hideAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.6f, 1});
    /// How far around it is seen from its edge, and how many waves of light run up on it in a second.
    float width = 0.8f, spawnWaveSpeed = 0.55f;
    /// One after the other, outline by outline; none: the usual one.
    std::vector<std::shared_ptr<Engine::Material>> outlineMaterialSteps;
    void Describe(Base::Fields& f);
};

/// How clay behaves, and how fine its surface is.
struct MinigameGameplaySettings {
    /// How near the shape must come to the contour, and which share of the way there must be done, in percent.
    float targetContourRadiusThreshold = 0.04f, targetContourHeightThreshold = 0.04f, percentsForComplete = 0;
    /// How strongly the contour draws the wall to itself, and from how far.
    float magneticStrength = 0.3f, magneticRange = 0.2f;
    /// How far up and down a hand reaches.
    float handLength = 0.7f;
    float heatingDuration = 3;
    /// What is painted on a vessel is seen on its inner wall, too.
    bool drawingOnInnerSurfacePottery = false;
    /// The ends of solid wood share their corners with its side: they look rounded there, and not like cut.
    bool generateMeshForWoodTurningOldWay = true;
    int potHeightPrecission = 96, potRadialPrecission = 48, potChamferPrecission = 5;
    int potContourRadialPrecission = 32; // of the outline around it
    float potWallWidth = 0.03f, potStartingUnevenness = 0.025f, potDefaultRadius = 0.3f;
    float handsDeformationPower = 0.0025f, handsEvenessPower = 0.017f;
    float handsHeightScaleDampfer = 0.9f, handsHeightScaleSencitivity = 1;
    /// Which touches change the height: 0 those that begin on the pot, 1 all, others none.
    int ControllingVariant = 0;
    /// How the finished piece moves, and how the wheel gets to where a step wants it; none: as in all variants.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    Base::Curve targetObjectRotationAngleCurve;

    void Describe(Base::Fields& f);
};

/// A shape to reach, or to begin with: radii of evenly spaced rings from the foot (1) to the rim. Entry 0 does not
/// count.
struct Contour {
    std::vector<float> radiuses;
    float height = 1;

    bool IsEmpty() const { return radiuses.empty(); }
    /// Straight from ring to ring; beyond its ends it goes on as it ends.
    float GetRadius(float y) const;
    /// Radii for a profile of so many rows.
    std::vector<float> Rows(int precission) const;
    void Describe(Base::Fields& f) { FIELDS(f, radiuses, height); }
};

/// The step in which the clay gets its shape.
struct SculptingGameplaySettings {
    float PotDefaultHeight = 0.7f, PotMinHeight = 0.6f, PotMaxHeight = 1.6f;
    /// The narrowest and the widest that clay can be, by the share of the height.
    Base::Curve PotMinRadiusCurve = Base::Curve::Constant(0.12f), PotMaxRadiusCurve = Base::Curve::Constant(0.62f);
    /// What is to be made; none: whatever the player likes.
    Potter::Contour Contour;
    /// The player sees what is wanted, and the piece takes that shape when it is near enough.
    bool IsSculptingCountourAvailable = true;
    /// With which the height or the width of the piece is compared, where that is a target.
    float TargetComparingValue = 0.5f;
    bool forceTargetRadius = false;
    float targetRadiusThreshold = 0;
    /// Wood that is so near to its last shape gets there by itself below the chisel.
    float TurningRadiusSmoothThreshold = 0.08f;
    /// One of them is on the wheel at the start. Their own height does not count.
    std::vector<Potter::Contour> DefaultContours;
    /// Or else it is half-way between the narrowest and the widest, and of middle height.
    bool MustRecalculateRadiuses = false;
    /// Hands are seen on the clay.
    bool needHandsView = true;
    /// How strongly a hand works above and below the finger, by the distance: -1 and 1 are the ends of the hand.
    Base::Curve handMask = Base::Curve({{-1, 0, 0, 1}, {0, 1, 1, -1}, {1, 0, -1, 0}});
    /// How the piece takes another shape by itself: the share of the way, by seconds.
    Base::Curve resetAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.25f, 1});
    /// What is heard while the wheel turns, and while hands are on the clay.
    std::string rotateLoopSound = "minigames/Wheel", sculptingLoopSound = "minigames/Clay";
    /// What the wheel is made of; none: as always.
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;

    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Potter
