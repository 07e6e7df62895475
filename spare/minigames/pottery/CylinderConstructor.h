#pragma once

#include "engine/drawing/Mesh.h"

namespace QuonMinigames::Potter {

/// Makes a simple vessel of a profile that turns about the upright axis: a wall, a rounded rim and a floor, all one
/// piece, and one unit high. The x of a corner's picture is its row of the profile, the y says whether it follows that.
/// For tools that show a profile; what stands on the wheel is made by `CylinderConstructorVariant`.
class CylinderConstructor {
public:
    int heightSegments, cyrcleSegments, chamferSegs;
    /// That of the wall; the height is for whoever stretches the body.
    float height, width;
    /// From the middle of the floor (0) over the foot (1) to the rim, one more than there are rows.
    std::vector<float> radiuses;

    /// A vase that gets narrower, with a belly.
    CylinderConstructor(int heightSegments, int cyrcleSegments, int chamferSegs, float height, float width);
    CylinderConstructor(int heightSegments, int cyrcleSegments, int chamferSegs, float height, float width,
                        std::vector<float> radiuses);
    void Init(int newHeightSegments, int newCyrcleSegments, int newChamferSegs, float newHeight, float newWidth,
              std::vector<float> newRadiuses);

    Engine::Mesh Generate(bool logElapsedTime = false) const;
};

} // namespace QuonMinigames::Potter
