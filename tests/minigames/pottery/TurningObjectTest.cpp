/*
 * Checks the shapes, meshes and paint of the pottery minigame with small inputs whose results can
 * be worked out by hand. The mesh tests take settings from Smooth(), build a shape from them and
 * let a constructor turn that shape into a mesh, whose corners they then inspect. The paint tests
 * draw on a small layer and read single pixels back. No state is shared between tests, but within
 * one the order of calls matters, as later expectations build on earlier changes.
 */
#include "engine/app/Log.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Texture.h"
#include "minigames/pottery/CylinderConstructorVariant.h"
#include "minigames/pottery/PaintLayer.h"
#include "minigames/pottery/PotterAssets.h"

#include <gtest/gtest.h>

using namespace QuonMinigames::Potter;
using Base::Vector3;

namespace {

// Zero unevenness keeps random-looking lumps out of the results, so radii can be compared with
// exact numbers. A test that needs roughness sets it afterwards.
MinigameGameplaySettings Smooth(int rows) {
    MinigameGameplaySettings settings;
    settings.potHeightPrecission = rows;
    settings.potStartingUnevenness = 0;
    settings.potDefaultRadius = 0.5f;
    return settings;
}

} // namespace

TEST(TurningObjectParameters, KnowsItsRadiusAtEveryHeight) {
    const auto settings = Smooth(5);
    TurningObjectParameters shape(settings, 2);
    // Entry 1 lies at the height 0 and entry 5 at the top, so at the height 2 the rows are 0.5
    // apart. Only the top one is widened here.
    shape.SetRadius(5, 0.9f);
    float y = -1, radius = 0;
    // Both arguments are also outputs: a height outside the shape returns false, but y is still
    // clamped to 0 and radius filled in for it.
    EXPECT_FALSE(shape.GetRadiusForY(y, radius));
    EXPECT_EQ(y, 0);
    EXPECT_EQ(radius, 0.5f);
    // Halfway between row 4 (height 1.5, radius 0.5) and row 5 (height 2, radius 0.9), hence 0.7.
    y = 1.75f;
    EXPECT_TRUE(shape.GetRadiusForY(y, radius));
    EXPECT_FLOAT_EQ(radius, 0.7f);
    EXPECT_LT(shape.GetNormal(4).y, 0) << "where the shape widens, its surface faces down";
    EXPECT_EQ(shape.GetNormal(2), Base::Vector2(1, 0));

    EXPECT_EQ(shape.GetCircleIndex(1), 2) << "half of five, rounded to the even one";
    EXPECT_EQ(shape.GetCircleIndex(0), 1);
    EXPECT_EQ(shape.GetCircleIndex(9), 5);
    // Angles are in degrees, and the length of the vector doesn't matter. The way back gives a
    // point on the unit circle, with a small rounding error.
    EXPECT_FLOAT_EQ(TurningObjectUtils::GetAngle({0, -2}), 270);
    EXPECT_LT((TurningObjectUtils::GetPointOnCircle(270) - Base::Vector2(0, -1)).Length(), 1e-5f);

    shape.CacheCurrentValues();
    // Blends from the cached values, so CacheCurrentValues() has to come first. At 0.5 the top
    // radius is midway between 0.9 and 0.1, and the height midway between 2 and 1.
    shape.Reset(0.5f, std::vector<float>(6, 0.1f), 1, 0);
    EXPECT_FLOAT_EQ(shape.Contour()[5], 0.5f);
    EXPECT_FLOAT_EQ(shape.Height(), 1.5f);
    EXPECT_FLOAT_EQ(shape.Unevenness()[1], 0.5f);
}

TEST(DeformationCalculator, StretchesOnlyTheRowsBelowTheHand) {
    // Rows at the heights 0 to 4. A hand at the height 2 raises the top by 2: rows below the hand are stretched, those
    // above it only move up.
    const auto taller = DeformationCalculator::PerformCalculations({0, 0, 10, 20, 30, 40}, 4, 2, 2);
    // Stops the test on a wrong size, since the loop below would read past the end.
    ASSERT_EQ(taller.size(), 6u);
    // The part below the hand grows from 2 to 4, so the new height 1.5 shows what was at 0.75,
    // which is 7.5. Above it the shift is 2: the new 4.5 was at 2.5, which is 25.
    const float expected[] = {0, 0, 7.5f, 15, 25, 40}; // at the heights 0, 1.5, 3, 4.5 and 6
    for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(taller[i], expected[i], 0.001f) << i;
    const std::vector<float> same{0, 1, 3, 2, 5, 4};
    const auto unchanged = DeformationCalculator::PerformCalculations(same, 4, 0, 2);
    for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(unchanged[i], same[i], 0.001f) << i;
}

TEST(Contour, InterpolatesLinearlyBetweenRings) {
    // The leading 7 must not show up in any radius: the rings start with the second entry, at the
    // heights 0, 0.5 and 1. Heights above the top get the top radius.
    const Contour contour{{7, 0.2f, 0.4f, 0.2f}, 1};
    EXPECT_FLOAT_EQ(contour.GetRadius(0), 0.2f);
    EXPECT_FLOAT_EQ(contour.GetRadius(0.5f), 0.4f);
    EXPECT_FLOAT_EQ(contour.GetRadius(7), 0.2f);
    EXPECT_FLOAT_EQ(contour.GetRadius(0.25f), 0.3f);
    EXPECT_EQ(contour.Rows(5).size(), 6u);
    EXPECT_FLOAT_EQ(contour.Rows(5)[3], 0.4f);
}

TEST(CylinderConstructorVariant, LogsItsDuration) {
    const auto settings = Smooth(9);
    CylinderConstructorVariant constructor(settings, MeshType::Classic);
    std::string logged;
    // The handler appends to logged by reference, so logged is declared first and outlives this
    // handle.
    const auto listening =
        Engine::Log::Written().Subscribe([&logged](auto, const std::string& text, auto&) { logged += text; });
    Engine::Mesh mesh;
    const TurningObjectParameters shape(settings, 1);
    constructor.Generate(shape, mesh);
    EXPECT_EQ(logged, "");
    constructor.needLogOutput = true;
    constructor.Generate(shape, mesh);
    EXPECT_TRUE(logged.starts_with("CYLINDER CREATED IN ")) << logged;
}

TEST(CylinderConstructorVariant, BodiesFaceOutwards) {
    const auto settings = Smooth(9);
    const TurningObjectParameters shape(settings, 1);
    for (const MeshType type : {MeshType::Classic, MeshType::Plafond, MeshType::Turning}) {
        Engine::Mesh mesh;
        const CylinderConstructorVariant constructor(settings, type);
        constructor.Generate(shape, mesh);
        const std::size_t triangles = mesh.Triangles().size();
        constructor.Generate(shape, mesh);
        EXPECT_EQ(mesh.Triangles().size(), triangles) << "a second Generate() has to replace the mesh";
        for (const auto& corner : mesh.Vertices()) {
            EXPECT_NEAR(corner.normal.Length(), 1, 1e-3f) << corner.position.x << " " << corner.position.y;
            const float outwards = corner.normal.x * corner.position.x + corner.normal.z * corner.position.z;
            // The horizontal part of the normal, multiplied with the direction from the axis, is
            // positive if it points away from it. Flat ends are skipped, as their normals run
            // along the axis and give about 0.
            if (type == MeshType::Turning && std::abs(corner.normal.y) < 0.5f) EXPECT_GT(outwards, 0);
            EXPECT_TRUE(corner.uv.y >= 0 && corner.uv.y <= 1);
        }
        // The flat ends of wood have sharp edges, so they don't share the corners of its side.
        if (type == MeshType::Turning) {
            auto cut = settings;
            cut.generateMeshForWoodTurningOldWay = false;
            Engine::Mesh other;
            CylinderConstructorVariant(cut, type).Generate(shape, other);
            EXPECT_GT(other.Vertices().size(), mesh.Vertices().size());
            continue;
        }
        auto painted = settings; // painted inside, too
        painted.drawingOnInnerSurfacePottery = true;
        Engine::Mesh both;
        CylinderConstructorVariant(painted, type).Generate(shape, both);
        for (const auto& corner : both.Vertices())
            if (corner.position.y > shape.Height()) // its rim
                EXPECT_NEAR(corner.uv.y, 0.7f * corner.position.y / shape.Height(), 1e-3f);
        // The surface is closed at its seam, where the picture ends.
        const Engine::Mesh::Vertex& last = mesh.Vertices()[std::size_t(settings.potRadialPrecission)];
        EXPECT_EQ(mesh.Vertices()[0].position, last.position);
        EXPECT_EQ(last.uv.x, 1);
    }
}

TEST(CylinderConstructorVariant, NarrowPartsHaveSmallLumps) {
    auto settings = Smooth(9);
    settings.potDefaultRadius = 0; // a drop of glass ends like this
    const TurningObjectParameters shape(settings, 1);
    Engine::Mesh smooth, rough;
    CylinderConstructorVariant(settings, MeshType::Classic).Generate(shape, smooth);
    settings.potStartingUnevenness = 0.036f;
    CylinderConstructorVariant(settings, MeshType::Classic).Generate(shape, rough);
    float largest = 0;
    // Corners are paired by index, which needs both meshes to have the same corners in the same
    // order. A corner 0.1 from the axis may move by 0.02, one on the axis practically not at all.
    for (std::size_t i = 0; i < smooth.Vertices().size(); ++i) {
        const Vector3 corner = smooth.Vertices()[i].position;
        const float lump = (rough.Vertices()[i].position - corner).Length();
        EXPECT_LE(lump, 0.2f * Vector3(corner.x, 0, corner.z).Length() + 1e-5f) << "at the height " << corner.y;
        largest = std::max(largest, lump);
    }
    // Without this, the test would also pass if the unevenness had no effect.
    EXPECT_GT(largest, 0.001f) << "raw material is rough";
}

TEST(FinalPotMaterialAsset, StartsHigherOnLowPots) {
    FinalPotMaterialAsset glaze;
    // The lowest pot gets the first value, one in the middle of the range the second, and the
    // highest 0, which isn't in the list.
    glaze.uvs = {0.3f, 0.1f};
    EXPECT_EQ(glaze.CalculateMinUV(1.6f, 0.6f, 1.6f), 0);
    EXPECT_EQ(glaze.CalculateMinUV(1.1f, 0.6f, 1.6f), 0.1f);
    EXPECT_EQ(glaze.CalculateMinUV(0.6f, 0.6f, 1.6f), 0.3f);
    EXPECT_EQ(glaze.CalculateMinUV(0.1f, 0.6f, 1.6f), 0.3f) << "heights below the minimum count as the minimum";
    // An empty range must not lead to a division by zero.
    EXPECT_EQ(glaze.CalculateMinUV(1, 1, 1), 0);
}

TEST(PaintLayer, PaintsTheShorterWayAroundAndCanBeRestored) {
    PaintLayer paint(64, 64);
    const auto alpha = [&](int x, int y) { return paint.Textures().paint->Pixel(x, y).a; };
    // From 0.95 to 0.05 it is 0.1 across the seam but 0.9 through the middle, so column 32 stays
    // empty.
    paint.DrawStroke({0.95f, 0.5f}, {0.05f, 0.5f}, {.look = {.color = {1, 0, 0, 1}}, .halfSize = {0.05f, 0.05f}}, 0);
    EXPECT_EQ(alpha(0, 32), 1);
    EXPECT_EQ(alpha(62, 32), 1);
    EXPECT_EQ(alpha(32, 32), 0) << "the stroke has to take the shorter way around";

    paint.Keep();
    // Covers the rows 16 to 48, but only from column 32 on. That is half of the band; the red
    // stroke adds about 0.02 to the coverage, which the tolerance allows for.
    paint.DrawBand(0.25f, 0.75f, {.look = {.color = {0, 0, 1, 1}}, .start = 0.5f});
    EXPECT_EQ(alpha(40, 20), 1);
    EXPECT_EQ(alpha(20, 20), 0);
    EXPECT_NEAR(paint.Coverage(0.25f, 0.75f), 0.5f, 0.05f);
    // Only the rows 16 to 32 go back to the kept state, so the blue at row 40 survives until the
    // full Restore().
    paint.Restore(0.25f, 0.5f);
    EXPECT_EQ(alpha(40, 20), 0);
    EXPECT_EQ(alpha(40, 40), 1);
    paint.Restore();
    EXPECT_EQ(alpha(40, 40), 0);
    EXPECT_EQ(alpha(0, 32), 1) << "Restore() has to bring back what was kept";
}

TEST(PaintLayer, CoversEachPlaceOncePerStroke) {
    PaintLayer layer(64, 64);
    const PaintLayer::Brush brush{.look = {.color = {1, 0, 0, 0.5f}}, .halfSize = {0.2f, 0.2f}};
    const auto alpha = [&layer] { return layer.Textures().paint->Pixel(32, 32).a; };
    layer.BeginStroke();
    // The steps overlap at the tested pixel. If each were blended, its alpha would be close to 1
    // after 20 frames.
    for (int frame = 0; frame < 20; ++frame) layer.DrawStroke({0.5f, 0.5f}, {0.52f, 0.5f}, brush, 0);
    EXPECT_NEAR(alpha(), 0.5f, 0.02f) << "within a stroke, a place is painted only once";
    // Lets the same place be painted again: 0.5 over 0.5 gives 0.5 + 0.5 * 0.5 = 0.75.
    layer.BeginStroke();
    layer.DrawStroke({0.5f, 0.5f}, {0.5f, 0.5f}, brush, 0);
    EXPECT_NEAR(alpha(), 0.75f, 0.02f) << "a second stroke has to paint over the first";
}
