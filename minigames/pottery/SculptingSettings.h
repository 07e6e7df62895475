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

/// Kind of body on the wheel: a vessel with a floor (Classic, Cap), a vessel that is open below (Plafond), or solid
/// wood (Turning). Cap only differs from Classic in the sounds of the lids.
enum class MeshType : std::uint8_t { Classic, Plafond, Cap, Turning };
ENUM_NAMES(MeshType, Classic, Plafond, Cap, Turning);

/// Look of the outline that shows the wanted shape. Each animation lasts as many seconds as the last key of its curve
/// says. Meanwhile the curve is read from time 0 to time 1, whatever that duration is.
struct ContourTemplateConfig {
    Base::Color showingColor{1, 1, 0.9f, 0}, workingColor{1, 0.93f, 0.55f, 0.9f}, hidingColor{1, 1, 0.85f, 0};
    Base::Curve showAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.7f, 1});
    Base::Curve hideAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.6f, 1});
    /// Width of the glow inwards from the edge (0 to 1), and waves of light per second that run up on the outline.
    float width = 0.8f, spawnWaveSpeed = 0.55f;
    /// Materials that successive outlines use in turn; empty = the default material.
    std::vector<std::shared_ptr<Engine::Material>> outlineMaterialSteps;
    void Describe(Base::Fields& f);
};

/// Behaviour of the material under the player's hands, and resolution of its mesh.
struct MinigameGameplaySettings {
    /// The wanted shape is reached when the piece differs from it by no more than these distances, and when this part
    /// of the initial difference (in percent) is gone.
    float targetContourRadiusThreshold = 0.04f, targetContourHeightThreshold = 0.04f, percentsForComplete = 0;
    /// How strongly the wanted shape attracts the wall, and from which distance.
    float magneticStrength = 0.3f, magneticRange = 0.2f;
    /// How far a hand reaches above and below the finger.
    float handLength = 0.7f;
    /// Seconds for which clay is fired in the kiln, if FurnaceSettings::stateTimeCurve is 1.
    float heatingDuration = 3;
    /// True: the paint is visible on the inner wall, too.
    bool drawingOnInnerSurfacePottery = false;
    /// True: the ends of solid wood share their vertices with its side, and therefore look rounded, not cut.
    bool generateMeshForWoodTurningOldWay = true;
    /// Resolution of the mesh: rings of the wall, sides around the piece, and rings of the rounded rim.
    int potHeightPrecission = 96, potRadialPrecission = 48, potChamferPrecission = 5;
    int potContourRadialPrecission = 32; // for the outline
    /// Half the thickness of a smooth wall, height of the lumps in raw clay, and radius of a blank without
    /// `DefaultContours`.
    float potWallWidth = 0.03f, potStartingUnevenness = 0.025f, potDefaultRadius = 0.3f;
    /// Effect of a hand in 1/60 second: fraction of the way to the finger by which the wall moves, and fraction of the
    /// roughness that disappears.
    float handsDeformationPower = 0.0025f, handsEvenessPower = 0.017f;
    /// Change of the height: fraction of the way to the new height in 1/60 second, and change for each unit that the
    /// finger moves up.
    float handsHeightScaleDampfer = 0.9f, handsHeightScaleSencitivity = 1;
    /// Which touches change the height: 0 = those that begin on the piece, 1 = all, other values = none.
    int ControllingVariant = 0;
    /// Replace the fields of the same names in MinigameConfig; none = those are used.
    std::shared_ptr<const Engine::Clip> finalAnimationClip;
    Base::Curve targetObjectRotationAngleCurve;

    void Describe(Base::Fields& f);
};

/// Shape that is wanted, or that a blank has: radii of evenly spaced rings from the foot (entry 1) to the rim. Entry 0
/// is unused.
struct Contour {
    std::vector<float> radiuses;
    float height = 1;

    bool IsEmpty() const { return radiuses.empty(); }
    /// Returns the radius at a height, interpolated between the rings. Beyond the ends, returns the last radius.
    float GetRadius(float y) const;
    /// Returns the radii for a TurningObjectParameters with this number of rows.
    std::vector<float> Rows(int precission) const;
    void Describe(Base::Fields& f) { FIELDS(f, radiuses, height); }
};

/// Step in which the piece gets its shape.
struct SculptingGameplaySettings {
    float PotDefaultHeight = 0.7f, PotMinHeight = 0.6f, PotMaxHeight = 1.6f;
    /// Smallest and largest possible radius, over the fraction of the height.
    Base::Curve PotMinRadiusCurve = Base::Curve::Constant(0.12f), PotMaxRadiusCurve = Base::Curve::Constant(0.62f);
    /// Shape that the player has to make; empty = any shape.
    Potter::Contour Contour;
    /// True: an outline shows the wanted shape, and the piece snaps to it when it is near enough.
    bool IsSculptingCountourAvailable = true;
    /// Value to reach if the height or the width of the piece is a target of the run.
    float TargetComparingValue = 0.5f;
    /// True: the player can't press the wall further than `targetRadiusThreshold` into the wanted shape.
    bool forceTargetRadius = false;
    float targetRadiusThreshold = 0;
    /// Below the edge of the chisel, wood that is nearer than this to its final radius gradually gets there by itself.
    float TurningRadiusSmoothThreshold = 0.08f;
    /// Shapes of blanks; each new piece begins with one of them at random. Their height is ignored in favour of
    /// PotDefaultHeight.
    std::vector<Potter::Contour> DefaultContours;
    /// True: ignores `DefaultContours`. Radii and height of a blank are half-way between the smallest and the largest.
    bool MustRecalculateRadiuses = false;
    /// True: hands are visible on the clay.
    bool needHandsView = true;
    /// Strength of a hand over the distance from the finger; -1 and 1 are the lower and the upper end of the hand.
    Base::Curve handMask = Base::Curve({{-1, 0, 0, 1}, {0, 1, 1, -1}, {1, 0, -1, 0}});
    /// How the piece changes to another shape by itself: progress over seconds.
    Base::Curve resetAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.25f, 1});
    /// Looped during the step, and while hands are on the clay.
    std::string rotateLoopSound = "minigames/Wheel", sculptingLoopSound = "minigames/Clay";
    /// Material of the wheel; none = unchanged.
    std::shared_ptr<Engine::Material> PotteryWheelMaterial;

    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Potter
