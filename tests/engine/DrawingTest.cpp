/*
 * Checks drawing from the order of renderers down to the pixels of picture files. Most tests need
 * no window: they let a Painter collect vertices and batches and compare these with positions
 * worked out by hand. Others cover cameras, the sharing of materials, atlases and the screen's
 * size. Tests that need files write them to a folder of their own and delete it at the end.
 */
#include "engine/drawing/Drawing.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Atlas.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Line.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Shape.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/drawing/TileMap.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Screen.h"
#include "tests/OwnFolder.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <array>
#include <stdexcept>

using namespace Engine;
using Base::Vector2;
using Base::Vector3;

namespace {

/// Appends its name to `drawn` when it is drawn.
struct Named : Renderer {
    // Shared by all renderers of this type, so it shows their order across objects; Order clears
    // it before painting.
    static inline std::string drawn;
    void Draw(Painter&) override { drawn += Object().Name() + " "; }
};

struct SortingOrder : testing::Test {
    TestApplication app{"content"};
    // Has to stay below `app`, since members are created in the order of their declaration and
    // this one needs the scenes.
    Camera& camera = app.scenes.Add("camera").Add<Camera>();

    Named& Add(std::string name, SceneObject* parent = nullptr) {
        SceneObject& object = parent ? parent->AddChild(std::move(name)) : app.scenes.Add(std::move(name));
        return object.Add<Named>();
    }
    // Returns the names from first to last drawn, so the last one lies on top.
    std::string Order() {
        Named::drawn.clear();
        Painter painter(camera.GetView());
        app.drawing.Paint(painter, &camera);
        return Named::drawn;
    }
};

// Allows a distance of a thousandth, as camera calculations are not exact.
void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT((a - b).Length(), 1e-3f) << a.x << " " << a.y << " " << a.z << " for " << b.x << " " << b.y << " " << b.z;
}

} // namespace

TEST_F(SortingOrder, SortsByLayerOrderDistanceAndScene) {
    Named &a = Add("a"), &b = Add("b"), &c = Add("c");
    EXPECT_EQ(Order(), "a b c ");
    a.Object().SetAsLastSibling();
    EXPECT_EQ(Order(), "b c a ");
    c.Object().SetPosition({0, 0, 5}); // further away
    EXPECT_EQ(Order(), "c b a ");
    // The order is limited to the largest signed 16-bit number. It outweighs distance: `c` is
    // furthest away and still drawn last.
    c.SetOrder(100000);
    EXPECT_EQ(c.Order(), 32767);
    EXPECT_EQ(Order(), "b a c ");
    // Layers outweigh the order: `c` has the highest order but stays in the lowest of the three
    // layers, so it comes first.
    b.SetLayer("m3Upper");
    a.SetLayer("UI");
    EXPECT_EQ(Order(), "c b a ");
    // An unknown name leads to the default layer, where `a` with order 0 comes before `c`.
    a.SetLayer("no such layer");
    EXPECT_EQ(Base::NameOf(a.Layer()), "Default");
    EXPECT_EQ(Order(), "a c b ");
    // This is the object's layer, not the renderer's sorting layer. A camera skips objects whose
    // layer bit is cleared in its mask.
    b.Object().SetLayer(ObjectLayerOf("UI"));
    camera.layers &= ~(1u << ObjectLayerOf("UI"));
    EXPECT_EQ(Order(), "a c ");
}

// Without a sorting group, children mix with outside renderers by their own orders: -10, 5, 10.
// With one, these orders count only inside the group, and the group's order places it among the
// others.
TEST_F(SortingOrder, GroupsAreSortedAsOneItem) {
    SceneObject& group = app.scenes.Add("group");
    Named &low = Add("low", &group), &high = Add("high", &group);
    high.SetOrder(10);
    low.SetOrder(-10);
    Add("middle").SetOrder(5);
    EXPECT_EQ(Order(), "low middle high ");
    auto& sorting = group.Add<SortingGroup>();
    EXPECT_EQ(Order(), "low high middle ");
    sorting.SetOrder(6);
    EXPECT_EQ(Order(), "middle low high ");
    sorting.SetEnabled(false);
    EXPECT_EQ(Order(), "low middle high ");
}

TEST_F(SortingOrder, DestroyedRenderersAreDrawnUntilTheFrameEnds) {
    Named &a = Add("a"), &b = Add("b");
    a.Object().Destroy();
    // Destroys only the component, whereas the line above destroys a whole object; both must stay
    // visible for the rest of the frame.
    b.Destroy();
    EXPECT_EQ(Order(), "a b ");
    app.RunFrame(0.1);
    EXPECT_EQ(Order(), "");
}

TEST(Masks, FailingMaskHidesNothingElse) {
    TestApplication app{"content"};
    Painter painter{View{}};
    painter.PushMask([] { throw std::runtime_error("broken"); });
    painter.PopMask();
    // The vertices don't matter here; the draw call only creates a batch whose stencil state can
    // be checked.
    painter.Draw(std::array<Vertex, 3>{}, std::array<std::uint16_t, 3>{0, 1, 2}, nullptr,
                 *app.drawing.StandardMaterial());
    EXPECT_EQ(painter.Batches().back().stencil, Painter::Stencil());
}

TEST(Cameras, ConvertPointsBetweenWorldAndScreen) {
    TestApplication app{"content"};
    app.screen.SetSize({200, 400});
    auto& board = app.scenes.Add("board").Add<Camera>();
    board.Object().SetPosition({1, 2, -10});
    // This is half the visible height: 8 units fill 400 pixels, 50 pixels each. A point 2 units
    // right and 4 up of the camera lands 100 and 200 pixels from the middle, and z holds its
    // distance of 10.
    board.orthographicSize = 4;
    ExpectNear(board.WorldToScreen({1, 2, 0}), {100, 200, 10});
    ExpectNear(board.WorldToScreen({3, 6, 0}), {200, 400, 10});
    ExpectNear(board.ScreenToWorld({200, 400, 10}), {3, 6, 0});

    auto& deep = app.scenes.Add("deep").Add<Camera>();
    deep.orthographic = false;
    // At 90 degrees the view reaches as far up as it is deep, so a point 10 ahead and 10 up
    // touches the upper edge.
    deep.fieldOfView = 90;
    // The upper half of the screen, 200 by 200 pixels. Its middle is at a height of 300, and for a
    // camera looking along x, right is towards negative z.
    deep.part = {0, 0.5f, 1, 0.5f};
    deep.Object().SetEuler({0, 90, 0}); // looks along x
    ExpectNear(deep.WorldToViewport({10, 10, 0}), {0.5f, 1, 10});
    ExpectNear(deep.WorldToScreen({10, 0, -10}), {200, 300, 10});
    for (const Vector3 point : {Vector3(3, 1, 2), Vector3(50, -20, 4)})
        ExpectNear(deep.ScreenToWorld(deep.WorldToScreen(point)), point);
    const Ray ray = deep.ScreenRay({200, 300});
    ExpectNear(ray.direction, Vector3(1, 0, -1).Normalized());

    // Without a camera, world units are pixels.
    ExpectNear(ViewOf(nullptr).WorldToScreen({30, 50, 0}), {30, 50, 0});
}

TEST(Materials, AreSharedUntilARendererChangesItsOwn) {
    TestApplication app{"content"};
    auto& a = app.scenes.Add("a").Add<SpriteRenderer>();
    auto& b = app.scenes.Add("b").Add<SpriteRenderer>();
    auto shared = std::make_shared<Material>("Skeleton");
    a.SetMaterial(shared);
    b.SetMaterial(shared);
    // Changes the material that both renderers share, so `a` sees the new value too.
    b.SharedMaterial()->SetFloat("_Cutoff", 0.5f);
    EXPECT_EQ(a.SharedMaterial()->Float("_Cutoff"), 0.5f);
    // Gives `a` a material of its own, so this value doesn't reach `b`; asking again returns the
    // same one.
    a.OwnMaterial().SetFloat("_Cutoff", 0.25f);
    EXPECT_EQ(&a.OwnMaterial(), a.SharedMaterial().get());
    EXPECT_EQ(b.SharedMaterial()->Float("_Cutoff"), 0.5f);

    auto& copy = Copy(a);
    EXPECT_EQ(copy.SharedMaterial()->Float("_Cutoff"), 0.25f);
    // A copied renderer must not share its original's own material, or a change to one would show
    // on both. A shared material stays shared.
    EXPECT_NE(copy.SharedMaterial(), a.SharedMaterial());
    EXPECT_EQ(Copy(b).SharedMaterial(), shared);

    EXPECT_TRUE(shared->Has("_StraightAlphaInput"));
    EXPECT_FALSE(shared->Has("_Alpha"));
    // Nothing was set here, so the value comes from the shader's defaults.
    EXPECT_EQ(shared->Int("_BlendDst"), 10);
    EXPECT_EQ(shared->Color("_Color"), Base::Color::White);
    EXPECT_EQ(Material("no such shader").GetShader().name, "Sprite");
}

TEST(Materials, AreLoadedFromFiles) {
    const std::string folder = OwnFolder("materials-test");
    Files::Write(folder + "/materials/Title.json", R"({"shader": "Text", "queue": 3001,
        "colors": {"_OutlineColor": "#ff0000"}, "numbers": {"_OutlineWidth": 0.25}})");
    {
        // The application ends with this block, before its folder is deleted.
        TestApplication app{folder};
        const auto title = app.content.Load<Material>("Title");
        ASSERT_TRUE(title);
        EXPECT_EQ(title->GetShader().name, "Text");
        EXPECT_EQ(title->queue, 3001);
        EXPECT_EQ(title->Color("_OutlineColor"), Base::Color(1, 0, 0, 1));
        EXPECT_EQ(title->Float("_OutlineWidth"), 0.25f);
    }
    Files::Delete(folder);
}

TEST(Shapes, SlicedSpritesKeepBordersAndOmitEmptyEdges) {
    Sprite sprite(std::make_shared<Texture>(100, 100), 1);
    sprite.pixelSize = {30, 30};
    sprite.rectangle = {50, 50, 10, 20}; // 10 pixels are empty left, right and above
    sprite.trimmed = {10, 0};
    Shape shape;
    // The 30-pixel sprite is drawn at twice its size. 10 empty pixels on the left become 20, and
    // the 10 by 20 visible ones reach from 20 to 40 and from 0 to 40.
    shape.AddSprite(sprite, {0, 0, 60, 60}, Base::Color::White);
    EXPECT_EQ(shape.vertices[0].position, Vector3(20, 0));
    EXPECT_EQ(shape.vertices[2].position, Vector3(40, 40));
    // The visible part ends at pixel 60 and 70 of 100.
    EXPECT_EQ(shape.vertices[2].uv, Vector2(0.6f, 0.7f));

    sprite.rectangle = {0, 0, 30, 30};
    sprite.trimmed = {};
    sprite.border = {10, 5, 10, 5};
    const struct {
        float width, height;
        std::size_t parts;
        Vector3 firstCorner; // upper right corner of the lower left part
    } cases[] = {{100, 50, 9, {10, 5}}, {20, 50, 6, {10, 5}}, {10, 50, 6, {5, 5}}};
    for (auto& test : cases) {
        shape.Clear();
        shape.AddSliced(sprite, {0, 0, test.width, test.height}, 1, Base::Color::White);
        EXPECT_EQ(shape.vertices.size(), test.parts * 4) << "width " << test.width;
        EXPECT_EQ(shape.vertices[2].position, test.firstCorner) << "width " << test.width;
        // The texture part stays the same in all cases: narrow borders are squeezed, not cut off.
        EXPECT_EQ(shape.vertices[2].uv, Vector2(0.1f, 0.05f)) << "width " << test.width;
    }
}

TEST(Sprites, AreReadFromALoadedAtlas) {
    const std::string folder = OwnFolder("atlas-test");
    const std::string sprite = " 0 0 1 1 1 1 0 0 0.5 0.5 0 0 0 0 100 ";
    Files::Write(folder + "/art/ui.png", ToPng(Texture(2, 2)));
    Files::Write(folder + "/art/ui.atlas", "ui.png\n" + sprite + "Coin\n" + sprite + "Star\n");
    Application app{{.contentFolder = folder, .dataFolder = folder}};
    auto coin = app.content.Load<Sprite>("ui/Coin");
    ASSERT_TRUE(coin);
    // `coin` still uses the atlas, so it must survive this, and the next sprite must come from the
    // same texture.
    app.content.UnloadUnused();
    EXPECT_EQ(app.content.Load<Sprite>("ui/Star")->texture, coin->texture) << "the atlas must not be read again";
    // Watches the texture without keeping it alive.
    const std::weak_ptr<Texture> texture = coin->texture;
    coin.reset();
    app.content.UnloadUnused();
    EXPECT_TRUE(texture.expired());
    Files::Delete(folder);
}

TEST(TileMaps, ResizingKeepsTilesInsideTheMap) {
    TestApplication app{"content"};
    auto& map = app.scenes.Add("map").Add<TileMap>();
    const auto sprite = std::make_shared<Sprite>(std::make_shared<Texture>(2, 2), 2);
    map.Resize(3, 2);
    map.SetTileSize({0.5f, 0.5f});
    map.Set(0, 0, {sprite});
    map.Set(1, 1, {sprite, Base::Color::White, 0.5f});
    map.Set(2, 1, {sprite});
    map.Set(7, -1, {sprite}); // outside of the map: ignored
    // The narrower map drops the tile at column 2, while the one at (1, 1) must keep its place
    // although rows are now shorter.
    map.Resize(2, 5);
    EXPECT_TRUE(map.Get(0, 0));
    EXPECT_FALSE(map.Get(2, 1));
    Painter painter(ViewOf(nullptr));
    map.Draw(painter);
    // Two tiles are left with four corners each, so the second tile starts at index 4.
    ASSERT_EQ(painter.Vertices().size(), 8u);
    // Cell (1, 1) starts at 0.5. The sprite is one unit wide, and at half size it ends at 1.
    EXPECT_EQ(painter.Vertices()[4].position, Vector3(0.5f, 0.5f));
    EXPECT_EQ(painter.Vertices()[6].position, Vector3(1, 1));
    map.Clear();
    Painter empty(ViewOf(nullptr));
    map.Draw(empty);
    EXPECT_TRUE(empty.Batches().empty());
}

TEST(Lines, BuildBandsThroughTheirPoints) {
    TestApplication app{"content"};
    auto& line = app.scenes.Add("line").Add<Line>();
    line.widthScale = 2;
    line.points = {{0, 0}, {10, 0}, {10, 0}, {10, 10}}; // with a point given twice
    Painter painter(ViewOf(nullptr));
    line.Draw(painter);
    // The repeated point adds nothing: three distinct points have two corners each.
    ASSERT_EQ(painter.Vertices().size(), 6u);
    ExpectNear(painter.Vertices()[0].position, {0, 1});
    ExpectNear(painter.Vertices()[2].position, {9, 1}); // the inside of the bend
    ExpectNear(painter.Vertices()[3].position, {11, -1});
    line.points = {{0, 0}, {0, 0, 5}}; // points away from the viewer, who sees no area
    Painter fromItsEnd(ViewOf(nullptr));
    line.Draw(fromItsEnd);
    for (const Vertex& corner : fromItsEnd.Vertices()) ExpectNear(corner.position, {0, 0, corner.position.z});

    auto& trail = app.scenes.Add("trail").Add<Trail>();
    // The trail gets a point per frame for 3 seconds but keeps those of one second, about 11.
    for (int i = 0; i < 30; ++i) {
        trail.Object().SetPosition({float(i), 0});
        app.RunFrame(0.1);
    }
    EXPECT_NEAR(double(trail.PointCount()), 11, 1); // the points of the last second
    // 1.2 seconds without moving are enough for the last point to expire.
    for (int i = 0; i < 12; ++i) app.RunFrame(0.1);
    EXPECT_EQ(trail.PointCount(), 0u) << "an object that stands still must have no trail";
}

TEST(PictureFiles, WriteAndReadJpegs) {
    Texture redAboveBlue(16, 16);
    // Row 0 is the bottom one, so blue lies below red.
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 16; ++x)
            redAboveBlue.SetPixel(x, y, y < 8 ? Base::Color{0, 0, 1, 1} : Base::Color{1, 0, 0, 1});
    const std::string jpeg = ToJpeg(redAboveBlue);
    const auto picture = ReadPicture(jpeg, "a.jpg");
    ASSERT_TRUE(picture) << picture.GetError().ToText();
    // JPEG loses detail, so the colors are compared roughly and far from the border between them.
    EXPECT_GT((*picture)->Pixel(5, 15).r, 0.95f);
    EXPECT_GT((*picture)->Pixel(5, 0).b, 0.95f);
    EXPECT_FALSE(ReadPicture(jpeg.substr(0, jpeg.size() - 40), "a.jpg"));
}

TEST(PictureFiles, PngsAreReadBackAndDamageIsReported) {
    Texture texture(3, 2);
    texture.SetPixel(0, 0, {1, 0, 0, 1});
    texture.SetPixel(2, 1, {0, 0, 1, 0.5f});
    const std::string png = ToPng(texture);
    const auto read = ReadPicture(png, "a.png");
    ASSERT_TRUE(read);
    EXPECT_EQ((*read)->Pixels(), texture.Pixels());
    // The picture is 3 by 2, so a limit of 3 still admits it: the limit applies to its longer
    // side, not to the number of pixels.
    EXPECT_TRUE(ReadPicture(png, "a.png", 3));
    EXPECT_FALSE(ReadPicture(png, "a.png", 2)) << "a picture above the size limit must be refused";

    // Starts like a JPEG. The space after \xE0 is needed, or the "a" would be read as another
    // hexadecimal digit.
    const std::string jpeg = "\xFF\xD8\xFF\xE0 and then nothing of use";
    for (const std::string& broken : {png.substr(0, png.size() / 2), jpeg, std::string("GIF89a"), std::string()}) {
        const auto result = ReadPicture(broken, "art/a.png");
        ASSERT_FALSE(result);
        // The error names the path that was passed in, so a bad file can be found.
        EXPECT_EQ(result.GetError().place, "art/a.png");
    }
    EXPECT_FALSE(LoadPicture("no/such/file.png"));
}

TEST(Screens, ReportChanges) {
    TestApplication app{"content"};
    int changes = 0;
    const auto listening = app.screen.Changed.Subscribe([&] { ++changes; });
    app.screen.SetSize({800, 600});
    // Setting the same size again must not be reported.
    app.screen.SetSize({800, 600});
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(app.screen.GetOrientation(), Orientation::Landscape);
    EXPECT_EQ(app.screen.SafeArea(), Base::Rect(0, 0, 800, 600));
    app.screen.SetSafeArea({0, 50, 800, 500});
    EXPECT_EQ(changes, 2);
    app.screen.SetDownScale(1.25f); // draws fewer pixels
    // 800 and 600 divided by 1.25. The safe area shrinks likewise, from 50 and 500 to 40 and 400,
    // while the display keeps its real size.
    EXPECT_EQ(app.screen.Size(), Base::Vector2(640, 480));
    EXPECT_EQ(app.screen.SafeArea(), Base::Rect(0, 40, 640, 400));
    EXPECT_EQ(app.screen.DisplaySize(), Base::Vector2(800, 600));
}
