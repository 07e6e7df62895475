#pragma once

#include "engine/drawing/Mesh.h"

namespace QuonMinigames::Potter {

/// Creates the mesh of a simple vessel from the radius of each row: a wall, a rounded rim and a floor, one unit high.
/// Of the texture coordinates, x is the row, and y says whether the vertex follows its radius. For tools that show a
/// profile; the pot on the wheel is made by `CylinderConstructorVariant`.
class CylinderConstructor {
public:
    int heightSegments, cyrcleSegments, chamferSegs;
    /// `width` is the thickness of the wall. `height` does not change the mesh: it is for callers that scale it.
    float height, width;
    /// Radius of the underside (index 0), and those of the wall from the foot (1) to the rim (heightSegments + 1).
    std::vector<float> radiuses;

    /// Creates a vase with a belly, which gets narrower to the top.
    CylinderConstructor(int heightSegments, int cyrcleSegments, int chamferSegs, float height, float width);
    CylinderConstructor(int heightSegments, int cyrcleSegments, int chamferSegs, float height, float width,
                        std::vector<float> radiuses);
    void Init(int newHeightSegments, int newCyrcleSegments, int newChamferSegs, float newHeight, float newWidth,
              std::vector<float> newRadiuses);

    Engine::Mesh Generate(bool logElapsedTime = false) const;
};

} // namespace QuonMinigames::Potter
