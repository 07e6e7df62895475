/*
 * Draws canvases into a Painter and inspects its vertices, indices and batches instead of
 * comparing pictures. Plates carry their identity in the red of their colour, so the order of
 * drawing can be read from the vertices. Each test changes the tree, a rectangle or a graphic,
 * draws again and compares. Some changes must be visible at once, others only after RunFrame() has
 * ended a frame.
 */
#include "engine/drawing/Painter.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/ui/ParticleImage.h"
#include "engine/ui/UiMoves.h"
#include "tests/engine/UiFixture.h"

using namespace Engine;
using Base::Color;
using Base::Vector2;
using Base::Vector3;

namespace {

struct CanvasTest : UiTest {
    /// Adds a plate, which Reds() identifies by the red of its colour.
    Image& Add(SceneObject& parent, float red) {
        auto& image = AddChild<Image>(parent, "plate", {10, 10});
        image.SetColor({red, 0, 0, 1});
        return image;
    }
    // Each call starts with an empty painter, so results of different calls can be compared.
    Painter Draw(Canvas& drawn) const {
        Painter painter(camera.GetView());
        drawn.Draw(painter);
        return painter;
    }
    /// Returns the reds of all drawn plates, from back to front.
    std::vector<float> Reds(Canvas& drawn) const {
        const Painter painter = Draw(drawn);
        std::vector<float> reds;
        // A plate has four vertices, so the first of every four stands for one plate. Reds above 1
        // work as numbers because they arrive unchanged.
        for (std::size_t i = 0; i < painter.Vertices().size(); i += 4) reds.push_back(painter.Vertices()[i].color.r);
        return reds;
    }
    using Order = std::vector<float>;
};

} // namespace

TEST_F(CanvasTest, DrawsInTreeOrder) {
    Image& a = Add(root, 1);
    Add(a.Object(), 2);
    Image& c = Add(root, 3);
    // Without an order of its own, the inner canvas is drawn as part of the outer one, at its
    // place in the tree. It then must not be drawn by the camera as well.
    auto& inner = c.Object().Add<Canvas>();
    Add(c.Object(), 4);
    EXPECT_EQ(Reds(canvas), (Order{1, 2, 3, 4}));
    a.Object().SetAsLastSibling();
    EXPECT_EQ(Reds(canvas), (Order{3, 4, 1, 2}));

    EXPECT_FALSE(inner.IsSeenBy(&camera));
    // With its own order, the inner canvas leaves the drawing of the outer one and takes its
    // plates 3 and 4 along.
    inner.SetOwnOrder(7);
    EXPECT_EQ(Reds(canvas), (Order{1, 2}));
    EXPECT_EQ(Reds(inner), (Order{3, 4}));
    EXPECT_TRUE(inner.IsSeenBy(&camera));
    EXPECT_FALSE(inner.IsSeenBy(nullptr));
    // Switching off the outer canvas hides the inner one even while that has an order of its own.
    canvas.SetEnabled(false);
    EXPECT_FALSE(inner.IsSeenBy(&camera));
    inner.ResetOwnOrder();
    a.Object().Destroy(); // still drawn until the end of the frame
    EXPECT_EQ(Reds(canvas), (Order{3, 4, 1, 2}));
    app.RunFrame(0.1);
    EXPECT_EQ(Reds(canvas), (Order{3, 4}));
}

TEST_F(CanvasTest, DrawsParticlesBetweenOtherGraphics) {
    Add(root, 1);
    auto* effect = AddChild<ParticleImage>(root, "effect", {}).Object().Get<ParticleEffect>();
    Add(root, 3);
    effect->sprite = std::make_shared<Sprite>(std::make_shared<Texture>(4, 4));
    effect->colorFrom = effect->colorTo = {2, 0, 0, 1};
    // Particles may be kept in the space of the world or of the effect. With no speed, they must
    // appear at the effect in both cases.
    for (const bool inWorld : {false, true}) {
        effect->StopAndClear();
        effect->inWorld = inWorld;
        effect->form = ParticleEffect::Form::Point;
        effect->speed = 0;
        effect->Emit(1);
        app.RunFrame(0.1);
        EXPECT_EQ(Reds(canvas), (Order{1, 2, 3}));
        // Vertices 0 to 3 belong to the first plate and 4 to 7 to the particle. Corners 4 and 6
        // are opposite, so their mean is its middle.
        const Vector3 middle = (Draw(canvas).Vertices()[4].position + Draw(canvas).Vertices()[6].position) / 2;
        EXPECT_NEAR((middle - effect->Object().Position()).Length(), 0, 0.01f);
    }
    EXPECT_FALSE(effect->IsSeenBy(&camera)) << "the canvas draws the effect: the camera must not draw it, too";
    effect->Object().Get<ParticleImage>()->Redraw();
    effect->Object().Destroy(); // while it has particles
    // No frame has ended since Destroy(), yet the particles must be gone from the drawing already.
    EXPECT_EQ(Reds(canvas), (Order{1, 3}));
}

TEST_F(CanvasTest, RebuildsOnlyChangedGraphics) {
    struct Counted : Graphic {
        // Mutable because Build() is const but has to count its calls.
        mutable int builds = 0;
        void Build(std::vector<Part>& parts) const override {
            ++builds;
            parts.emplace_back().shape.AddRect(Rectangle().OwnRect(), {0, 0, 1, 1}, color);
        }
    };
    auto& counted = AddChild<Counted>(root, "counted", {10, 20});
    Draw(canvas);
    EXPECT_EQ(Draw(canvas).Vertices()[2].position, counted.Rectangle().WorldCorners()[2]);
    counted.Rectangle().SetAnchoredPosition({5, 6});
    EXPECT_EQ(Draw(canvas).Vertices()[2].position, counted.Rectangle().WorldCorners()[2]);
    // Moving the rectangle changed the drawn position without another call of Build(). A new width
    // or alpha, as below, does need one.
    EXPECT_EQ(counted.builds, 1);
    counted.Rectangle().SetWidth(30);
    Draw(canvas);
    EXPECT_EQ(counted.builds, 2);
    counted.SetAlpha(0.5f);
    EXPECT_EQ(Draw(canvas).Vertices()[0].color.a, 0.5f);
    EXPECT_EQ(counted.builds, 3);
}

TEST_F(CanvasTest, GroupsFadeAndMasksHideTheirChildren) {
    auto& panel = AddChild<RectTransform>(root, "panel", {50, 50});
    auto& group = panel.Object().Add<CanvasGroup>();
    auto& inner = AddChild<CanvasGroup>(panel.Object(), "inner", {50, 50});
    Add(inner.Object(), 1);
    inner.SetAlpha(0.5f);
    FadeTo(group, 0.5f, 1);
    for (int i = 0; i < 10; ++i) app.RunFrame(0.1);
    EXPECT_EQ(group.Alpha(), 0.5f);
    // The alphas of nested groups are multiplied: 0.5 of the outer and 0.5 of the inner group.
    EXPECT_EQ(Draw(canvas).Vertices()[0].color.a, 0.25f);
    group.SetAlpha(-1);
    // Alpha is limited at 0, and a group that cannot be seen adds no vertices.
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_TRUE(Draw(canvas).Vertices().empty());

    group.SetAlpha(1);
    panel.Object().Add<Mask>();
    Add(root, 2);
    const Painter painter = Draw(canvas);
    std::vector<int> levels; // stencil levels of the visible batches
    // Batches that change the stencil belong to the mask itself. Of the others, the plate inside
    // of the mask needs level 1 and the plate beside it level 0.
    for (auto& batch : painter.Batches())
        if (batch.stencil.change == Painter::Stencil::Change::None) levels.push_back(batch.stencil.level);
    EXPECT_EQ(levels, (std::vector<int>{1, 0}));

    // Nothing is drawn for an image that lies entirely outside of its mask.
    const std::size_t vertexCount = painter.Vertices().size();
    // The mask reaches 25 units up from its middle and the plate 5 units down from its own. They
    // overlap while the distance is below 30: at 29 by one unit, at 31 no longer.
    inner.Object().Rectangle()->SetAnchoredPosition({0, 29});
    EXPECT_EQ(Draw(canvas).Vertices().size(), vertexCount);
    inner.Object().Rectangle()->SetAnchoredPosition({0, 31});
    EXPECT_EQ(Draw(canvas).Vertices().size(), vertexCount - 4);

    // A mask around the whole screen costs nothing.
    panel.SetSize({10'000, 10'000});
    const Painter unmasked = Draw(canvas);
    for (auto& batch : unmasked.Batches()) EXPECT_EQ(batch.stencil, Painter::Stencil());
}

TEST_F(CanvasTest, ImageFollowsItsPivot) {
    Image& plate = Add(root, 1);
    Draw(canvas);
    // The plate has been drawn before, so a shape kept from that drawing would now be in the wrong
    // place.
    plate.Rectangle().SetPivot({0, 1});
    EXPECT_EQ(Draw(canvas).Vertices()[0].position, plate.Rectangle().WorldCorners()[0]);
}

TEST_F(CanvasTest, FilledImageCoversItsFraction) {
    auto& image = AddChild<Image>(root, "image", {40, 20});
    image.SetSprite(std::make_shared<Sprite>(std::make_shared<Texture>(8, 8)));
    const float fullArea = 40 * 20 / 40.0f / 40.0f; // 40 units of the canvas are 1 unit of the world
    for (const auto kind : {Image::Kind::Filled, Image::Kind::Round})
        for (const auto from : {FillFrom::Left, FillFrom::Right, FillFrom::Bottom, FillFrom::Top})
            for (const float amount : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
                // The last argument is true for Top only, so both of its values are tried.
                image.SetFill(kind, from, from == FillFrom::Top);
                image.SetFillAmount(amount);
                const Painter painter = Draw(canvas);
                float area = 0;
                for (std::size_t i = 0; i < painter.Indices().size(); i += 3) {
                    // Three indices make a triangle, and half the length of the cross product of
                    // two sides is its area. The sum shows gaps or overlaps of the triangles
                    // whatever way the image is divided.
                    const auto corner = [&](std::size_t k) { return painter.Vertices()[painter.Indices()[i + k]]; };
                    const Vector3 a = corner(0).position;
                    area += Base::Cross(corner(1).position - a, corner(2).position - a).Length() / 2;
                }
                EXPECT_NEAR(area, fullArea * amount, 0.0005f)
                    << "kind " << int(kind) << ", from " << int(from) << ", amount " << amount;
            }

    image.SetFill(Image::Kind::Filled, FillFrom::Right);
    image.SetFillAmount(0.25f);
    const Painter painter = Draw(canvas);
    // A quarter filled from the right shows the right quarter of the texture, from 0.75 to 1. The
    // picture is cut off, not squeezed.
    EXPECT_EQ(painter.Vertices()[0].uv, Vector2(0.75f, 0));
    EXPECT_EQ(painter.Vertices()[2].uv, Vector2(1, 1));
}
