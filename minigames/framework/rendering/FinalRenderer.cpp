/*
 * Photographs a finished object and, separately, its shadow, from several views or with the
 * cameras of a layout. The object goes to a layer of its own, is rendered, and has its colours and
 * outline corrected. For the shadow it is rendered again as an invisible caster, in front of walls
 * that show nothing but shadows, and the result is blurred. Variants of the object are shown one
 * at a time. With a mask, the picture is cut to shape and no shadow is rendered. RenderResult()
 * puts the rotation back, but layer, position and custom colours stay changed.
 */
#include "minigames/framework/rendering/FinalRenderer.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "minigames/framework/rendering/CutOut.h"
#include "minigames/framework/rendering/MultistateItem.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>
#include <map>
#include <utility>

namespace QuonMinigames {

using Base::Vector3;
using Engine::Texture;

namespace {

constexpr int PhotoLayer = 30; // the layer that only this camera sees

/// Draws what the camera sees into a new render target.
std::shared_ptr<Texture> Render(Engine::Camera& camera, Base::Vector2 size, const Engine::ShadowSettings& shadows,
                                Engine::ShaderValues values, Vector3 toLamp) {
    // `values` is a copy, so the direction of the lamp applies to this picture only.
    values.SetVector("_LightDirection", {toLamp.x, toLamp.y, toLamp.z});
    auto& drawing = Engine::App().drawing;
    drawing.Device()->antialiasing = 4; // both settings last until the next frame
    drawing.Device()->shadows = shadows;
    camera.target = std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Target);
    Engine::Painter painter(camera.GetView());
    drawing.Paint(painter, &camera);
    // The background is cleared to transparent, because cutting off the empty edges later relies
    // on alpha 0 around the object.
    drawing.Device()->Draw(painter, camera.target.get(), Engine::Clear::Color, Base::Color::Clear, values);
    return camera.target;
}

/// Returns the colour at texture coordinates, interpolated between pixels.
Base::Color ColorAt(const Texture& texture, Base::Vector2 uv) {
    // The middles of pixels lie at half units. In a texture of width 2, coordinate 0.5 gives x =
    // 0.5, halfway between columns 0 and 1, which then weigh one half each.
    const float x = uv.x * float(texture.width) - 0.5f, y = uv.y * float(texture.height) - 0.5f;
    const int column = static_cast<int>(std::floor(x)), row = static_cast<int>(std::floor(y));
    Base::Color sum(0, 0, 0, 0);
    for (const int i : {0, 1})
        for (const int j : {0, 1}) {
            const Base::Color pixel =
                texture.Pixel(std::clamp(column + i, 0, texture.width - 1), std::clamp(row + j, 0, texture.height - 1));
            const float weight = (1 - std::abs(x - float(column + i))) * (1 - std::abs(y - float(row + j)));
            // Colours are weighted by their alpha too, so that the hidden colour of transparent
            // pixels doesn't bleed in. Halfway between opaque red and transparent black the sum is
            // (0.5, 0, 0, 0.5); the division below makes it full red with alpha 0.5.
            sum = sum + pixel.WithAlpha(1) * (weight * pixel.a);
        }
    return sum.a > 0 ? (sum * (1 / sum.a)).WithAlpha(sum.a) : sum;
}

void ShowOnlyShadows(Engine::MeshRenderer& wall) {
    // The walls should receive the shadow of the object and add none of their own.
    wall.castsShadows = Engine::ShadowCasting::Off;
    wall.SetMaterial(std::make_shared<Engine::Material>("Shadow"));
    wall.SetEnabled(false); // TakeShadow() enables the walls
}

/// Adds a floor or a wall through a point, on which only shadows are seen.
Engine::MeshRenderer& AddGround(Vector3 position, Vector3 normal) {
    Engine::SceneObject& ground = Engine::App().scenes.Add("Ground of the result");
    ground.SetLayerOfTree(PhotoLayer);
    ground.SetPosition(position);
    // The net is built flat with its normal upwards, and the rotation turns it towards the wanted
    // side.
    ground.SetRotation(Base::Turn(Vector3::Up, normal));
    auto& body = ground.Add<Engine::MeshRenderer>();
    ShowOnlyShadows(body);
    body.mesh = std::make_shared<Engine::Mesh>();
    Engine::MeshBuilder(*body.mesh).AddNet(2, 2, [](int column, int row) -> Engine::Mesh::Vertex {
        constexpr float side = 100;
        return {{side * (float(column) - 0.5f), 0, side * (float(row) - 0.5f)}, Vector3::Up, {}, Base::Color::White};
    });
    return body;
}

/// Sizes of the pictures for a soft shadow. `smaller` divides the size of the object's picture; each pass draws a
/// picture whose size is that of the shadow, divided once more.
struct Softening {
    int smaller = 1;
    std::vector<int> passes;
};
const Softening& SofteningOf(int shadowSteps) {
    static const Softening noShadow;
    // Key is the number of shadow steps. With 3 and an object picture 512 wide, the shadow is
    // rendered 128 wide and then passes through widths 64, 64, 32 and 128. Numbers without an
    // entry mean no shadow.
    static const std::map<int, Softening> softenings = {{1, {1, {1}}}, {2, {2, {1, 1}}}, {3, {4, {2, 2, 4, 1}}}};
    const auto found = softenings.find(shadowSteps);
    return found == softenings.end() ? noShadow : found->second;
}

/// Applies the curves. They are meant for colours that are not multiplied by their alpha, as those in a picture are.
void Correct(Texture& texture, const FinalRenderer::GammaCorrection& correction) {
    const Base::Curve *curves[] = {&correction.red, &correction.green, &correction.blue},
                      &commonCurve = correction.CommonChannel;
    // Without curves the pixels needn't be touched, which also spares them the rounding below.
    if (!commonCurve && std::ranges::none_of(curves, [](const Base::Curve* curve) { return bool(*curve); })) return;
    const auto apply = [](const Base::Curve& curve, float shade) {
        return curve ? Base::Clamp01(curve.At(shade)) : shade;
    };
    // With only 256 possible shades per channel, the curves are evaluated once per shade and not
    // once per pixel. The channel's own curve comes first, the common one is applied to its
    // result.
    std::uint8_t tables[3][256];
    for (int channel = 0; channel < 3; ++channel)
        for (int i = 0; i < 256; ++i) {
            // With a curve, white is looked up at 255 / 256, just before its end. Without one,
            // dividing by 255 gives back exactly the shade that went in.
            const float steps = commonCurve || *curves[channel] ? 256 : 255; // without a curve, white stays white
            tables[channel][i] =
                std::uint8_t(apply(commonCurve, apply(*curves[channel], float(i) / steps)) * 255 + 0.5f);
        }
    auto pixels = texture.ChangePixels();
    for (std::size_t i = 0; i + 3 < pixels.size(); i += 4) {
        const int alpha = pixels[i + 3];
        if (alpha == 0) continue;
        // Divides by alpha, looks up the shade and multiplies again. A value of 64 with alpha 128
        // is looked up as 127. The limit of 255 keeps the index inside the table when a colour is
        // larger than its alpha.
        for (std::size_t c = 0; c < 3; ++c)
            pixels[i + c] = std::uint8_t(tables[c][std::min(pixels[i + c] * 255 / alpha, 255)] * alpha / 255);
    }
}

/// Smooths the outline. Everything else stays as sharp as it is.
void CorrectContour(Texture& texture) {
    auto pixels = texture.ChangePixels();
    // The sums must read unsmoothed neighbours, so they use this copy while the results go into
    // the texture.
    const std::vector<std::uint8_t> original(pixels.begin(), pixels.end());
    const int rowBytes = texture.width * 4;
    constexpr int weights[3][3] = {{1, 2, 1}, {2, 4, 2}, {1, 2, 1}};
    // The outermost pixels are left out, as they lack neighbours on one side.
    for (int y = 1; y + 1 < texture.height; ++y)
        for (int x = 1; x + 1 < texture.width; ++x) {
            const std::uint8_t* pixel = &original[std::size_t(y * rowBytes + x * 4)];
            const auto [minAlpha, maxAlpha] =
                std::minmax({pixel[3], pixel[3 - 4], pixel[3 + 4], pixel[3 - rowBytes], pixel[3 + rowBytes]});
            // Where a pixel and its four direct neighbours have the same alpha, there is no
            // outline: it lies inside or outside the object, or in an evenly transparent area.
            if (minAlpha == maxAlpha) continue;
            for (int channel = 0; channel < 4; ++channel) {
                int sum = 0;
                for (int j = 0; j < 3; ++j)
                    for (int i = 0; i < 3; ++i)
                        sum += weights[j][i] * pixel[(j - 1) * rowBytes + (i - 1) * 4 + channel];
                // The weights add up to 16. An opaque pixel at a straight vertical edge, with one
                // transparent column beside it, keeps 12 / 16 of its alpha: 191 of 255. Colours
                // are multiplied by alpha already, so they can be averaged the same way.
                pixels[std::size_t(y * rowBytes + x * 4 + channel)] = static_cast<std::uint8_t>(sum / 16);
            }
        }
}

} // namespace

void FinalRenderer::Describe(Base::Fields& f) {
    FIELDS(f, resultImageSize, resultRenderScale, shadowSteps, blur, shadowStrength, shadowLight, shadowFadeNear,
           shadowFadeFar, selfShadow, customShadowDistance, light, views, onWall, layout, isRotationAppliable,
           contourCorrection, gammaCorrectionSettings, shadowGammaCorrectionSettings,
           customIndividualRenderingMaterialSettings, kind, maskTexture, drawCanvas, shadowReplacements);
}

// The outer list has an entry per view or per place in the layout, the inner one an entry per
// variant of the object. Without a graphics device the result is empty.
std::vector<std::vector<FinalRenderedResult>> FinalRenderer::RenderResult(Engine::SceneObject& object) const {
    if (!Engine::App().drawing.Device()) return {};
    const auto surfaces = object.GetAllBelow<IDrawableSurface>();
    // What was painted is a finished texture already, so it needs no camera, only the mask. The
    // first surface counts.
    if (kind == Kind::PaintingTexture && !surfaces.empty()) return {{Masked(surfaces[0]->DrawedTexture())}};
    const auto startTime = std::chrono::steady_clock::now();
    object.SetLayerOfTree(PhotoLayer);
    if (!drawCanvas)
        for (auto* surface : surfaces) surface->HideCanvas();
    MultistateItemBase::SwitchToSecondary(object);
    ApplyCustomColors(object);
    const Base::Quaternion initialRotation = object.Rotation();
    std::vector<std::vector<FinalRenderedResult>> pictures;
    const auto layoutTemplate = layout.empty() ? nullptr : Engine::App().content.Load<Engine::SceneObject>(layout);
    if (layoutTemplate) pictures = TakeInLayout(object, *layoutTemplate);
    // A layout that could be loaded replaces the views; they are used only without one.
    for (const View& view : layoutTemplate ? std::vector<View>() : views) {
        // Starts from the initial rotation each time, so that the yaws of the views don't add up.
        object.SetRotation(Base::Quaternion::About(Vector3::Up, view.yaw) * initialRotation);
        object.SetPosition({});
        const auto bounds = Engine::BoundsOfTree(object); // all variants are seen from the same place
        Engine::Camera& camera = AddCamera(bounds, view);
        // The wall stands at the far end of the object and faces the camera, which looks from
        // negative z. The floor lies at height 0. Both depend on the bounds of the turned object,
        // so each view gets a new one.
        auto& ground = onWall ? AddGround({0, 0, bounds.max.z}, -Vector3::Forward) : AddGround({}, Vector3::Up);
        pictures.push_back(TakeVariants(object, camera, {&ground}));
        camera.Object().DestroyNow();
        ground.Object().DestroyNow();
    }
    object.SetRotation(initialRotation);
    const std::chrono::duration<double, std::milli> duration = std::chrono::steady_clock::now() - startTime;
    Engine::Log::Message("Final rendered in " + std::to_string(Base::Round(float(duration.count()))) + " ms");
    return pictures;
}

std::vector<std::vector<FinalRenderedResult>>
FinalRenderer::TakeInLayout(Engine::SceneObject& object, const Engine::SceneObject& layoutTemplate) const {
    Engine::SceneObject& studio = Engine::Copy(layoutTemplate);
    studio.SetLayerOfTree(PhotoLayer);
    auto places = studio.GetAllBelow<FinalRenderedInstance>();
    // A layout without marked places may contain an example item instead, which then serves as the
    // only place.
    const auto* example = places.empty() ? studio.GetBelow<FinalRenderedItem>() : nullptr;
    if (example) places.push_back(&example->Object().Add<FinalRenderedInstance>()); // where the example stands
    const auto cameras = studio.GetAllBelow<FinalCameraHelper>();
    // A mismatch is only reported. The loop below pairs places and cameras by index and stops at
    // the shorter list.
    if (places.size() != cameras.size())
        Engine::Log::Error("Count of RenderedInstances, CameraHelpers and RenderingOutputs must be equals");
    Walls walls;
    for (auto* body : studio.GetAllBelow<Engine::MeshRenderer>()) {
        if (body->Object().GetAbove<FinalRenderedInstance>()) continue; // an example for designers
        ShowOnlyShadows(*body);
        walls.push_back(body);
    }
    for (const auto* place : places) {
        // The placeholders only show designers where the object will stand; they would appear in
        // the pictures along with it.
        for (const auto& placeholder : place->Object().Children()) placeholder->SetActive(false);
        if (auto* placeholder = place->Object().Get<Engine::MeshRenderer>()) placeholder->SetEnabled(false);
    }
    const Base::Quaternion initialRotation = object.Rotation();
    const Vector3 initialScale = object.LocalScale();
    std::vector<std::vector<FinalRenderedResult>> pictures;
    for (std::size_t i = 0; i < std::min(places.size(), cameras.size()); ++i) {
        auto& camera = *cameras[i]->Object().Get<Engine::Camera>();
        camera.layers = 1u << PhotoLayer;
        const Engine::SceneObject& place = places[i]->Object();
        // The object turns by the same yaw as the camera, so that this camera sees the side that
        // an unturned one would see.
        const Base::Quaternion facing =
            Base::Quaternion::About(Vector3::Up, camera.Object().LocalEuler().y) * initialRotation;
        object.SetPosition(place.Position());
        object.SetRotation(isRotationAppliable ? facing : place.Rotation());
        object.SetLocalScale(place.Scale());
        pictures.push_back(TakeVariants(object, camera, walls));
    }
    // The scale is put back here, the rotation at the end of RenderResult().
    object.SetLocalScale(initialScale);
    // Cameras, walls and places all belong to the studio and disappear with it, so no pointer to
    // them may outlive this line.
    studio.DestroyNow();
    return pictures;
}

std::vector<FinalRenderedResult> FinalRenderer::TakeVariants(Engine::SceneObject& object, Engine::Camera& camera,
                                                             const Walls& walls) const {
    const auto items = object.GetAllBelow<FinalRenderedItem>();
    // An object without items is itself the only variant, and uses the first shadow replacement if
    // there is one.
    if (items.empty()) return {Photograph(object, camera, walls, 0)};
    std::vector<FinalRenderedResult> variants;
    for (const auto* shown : items) {
        for (auto* item : items) item->Object().SetActive(item == shown);
        variants.push_back(Photograph(object, camera, walls, shown->ShadowIndex));
    }
    // Afterwards all items are active, including those that weren't before.
    for (auto* item : items) item->Object().SetActive(true);
    return variants;
}

void FinalRenderer::ApplyCustomColors(const Engine::SceneObject& object) const {
    for (auto* body : object.GetAllBelow<Engine::MeshRenderer>()) {
        const auto* marker = body->Object().GetAbove<FinalRendererMaterialMarker>();
        // Parts without a marker above them use the settings named "Common". If no settings have
        // the wanted name, the part keeps its colours.
        const auto settings = std::ranges::find(customIndividualRenderingMaterialSettings,
                                                marker ? marker->target : "Common", &IndividualSettings::target);
        if (settings == customIndividualRenderingMaterialSettings.end()) continue;
        if (settings->SetAlbedo) body->OwnMaterial().SetColor("_Color", settings->AlbedoColor);
        if (settings->SetEmission) body->OwnMaterial().SetColor("_EmissionColor", settings->EmissionColor.WithAlpha(0));
    }
}

FinalRenderedResult FinalRenderer::Masked(std::shared_ptr<Texture> texture) const {
    FinalRenderedResult result;
    const auto mask = maskTexture ? CutOut(*maskTexture) : nullptr;
    // A painting takes on the size of its mask; a photograph keeps its own size, and the mask is
    // stretched over it.
    const Texture& frame = kind == Kind::PaintingTexture && mask ? *mask : *texture;
    if (mask && !MaskShader.empty()) {
        Engine::Material material(MaskShader);
        material.SetTexture("_MaskTex", mask);
        const Texture target(frame.width, frame.height, Texture::Format::Target);
        Engine::ImageEffect::Blit(*texture, target, material);
        texture = Engine::App().drawing.Device()->Read(target);
    } else if (mask) {
        const auto masked = std::make_shared<Texture>(frame.width, frame.height);
        for (int y = 0; y < frame.height; ++y)
            for (int x = 0; x < frame.width; ++x) {
                // Coordinates of the pixel's middle, from 0 to 1: with a width of 4 the first one
                // is 0.125. They let texture and mask have different sizes.
                const Base::Vector2 uv((float(x) + 0.5f) / float(frame.width), (float(y) + 0.5f) / float(frame.height));
                Base::Color color = ColorAt(*texture, uv);
                color.a *= ColorAt(*mask, uv).a;
                masked->SetPixel(x, y, color);
            }
        texture = masked;
    }
    result.Subject = FinalRenderedResult::RenderedSprite::Whole(std::move(texture));
    // Keeps Shadow filled for masked results too, with a picture of one pixel.
    result.Shadow = FinalRenderedResult::RenderedSprite::Whole(std::make_shared<Texture>(1, 1));
    return result;
}

Engine::Camera& FinalRenderer::AddCamera(const Engine::Mesh::Bounds& bounds, const View& view) const {
    const auto [min, max] = bounds;
    // The farthest horizontal reach from the vertical axis through the origin, where
    // RenderResult() has put the object. Height counts from 0.
    const float top = max.y, width = std::max({max.x, -min.x, max.z, -min.z});

    auto& camera = Engine::App().scenes.Add("Camera of the result").Add<Engine::Camera>();
    camera.layers = 1u << PhotoLayer;
    camera.orthographic = false;
    camera.fieldOfView = 24;
    camera.near = 0.5f;
    camera.far = 50;
    const float aspect = std::min(resultImageSize.x / resultImageSize.y, 1.0f); // a narrow picture needs more distance
    // At distance d the camera sees a height of 2 * d * tan(12°), half of its field of view.
    // Height 2 and reach 1 in a square picture give 2 * 1.25 / 0.425 + 1, about 6.9. The factor
    // leaves a quarter of free space, and the added width makes up for the parts that stand nearer
    // to the camera.
    const float distance =
        std::max(top, 2 * width / aspect) * 1.25f / (2 * std::tan(12 * Base::DegreesToRadians)) + width;
    camera.Object().SetEuler({view.pitch, 0, 0});
    // The camera moves back from the middle of the object's height along its own line of sight, so
    // its rotation must be set before.
    camera.Object().SetPosition(Vector3(0, top / 2, 0) - camera.Object().Rotation() * Vector3::Forward * distance);

    return camera;
}

FinalRenderedResult FinalRenderer::Photograph(Engine::SceneObject& object, Engine::Camera& camera, const Walls& walls,
                                              int shadowIndex) const {
    FinalRenderedResult result;
    const auto& drawing = Engine::App().drawing;
    Engine::ShadowSettings shadows = drawing.shadows;
    if (customShadowDistance > 0) shadows.ShadowDistance = customShadowDistance;
    if (!selfShadow) shadows.ShadowQuality = Engine::ShadowSettings::Quality::None;
    // The walls are disabled at this point, so the picture contains the object alone.
    const auto subject =
        Render(camera, resultImageSize * float(resultRenderScale), shadows, drawing.forAllShaders, light);
    const bool isCut = kind == Kind::CutByMask;
    // For a mask the whole frame is needed, since the mask is laid over it by texture coordinates;
    // cut edges would shift it.
    result.Subject = isCut ? FinalRenderedResult::RenderedSprite::Whole(Engine::App().drawing.Device()->Read(*subject))
                           : FinalRenderedResult::RenderedSprite::CutFromTarget(subject);
    Correct(*result.Subject->Image, gammaCorrectionSettings);
    // Each round smooths the result of the one before, so higher numbers make the outline softer
    // and wider.
    for (int i = 0; i < contourCorrection; ++i) CorrectContour(*result.Subject->Image);
    if (isCut) return Masked(result.Subject->Image);
    // A negative index becomes a huge number in this conversion and therefore also leads to the
    // rendered shadow.
    if (std::size_t(shadowIndex) < shadowReplacements.size()) {
        const auto prepared = CutOut(*shadowReplacements[std::size_t(shadowIndex)]);
        Correct(*prepared, shadowGammaCorrectionSettings);
        result.Shadow = FinalRenderedResult::RenderedSprite::Cut(*prepared);
    } else {
        result.Shadow = FinalRenderedResult::RenderedSprite::CutFromTarget(TakeShadow(object, camera, walls));
        Correct(*result.Shadow->Image, shadowGammaCorrectionSettings);
    }
    return result;
}

std::shared_ptr<Texture> FinalRenderer::TakeShadow(const Engine::SceneObject& object, Engine::Camera& camera,
                                                   const Walls& walls) const {
    const auto& [divisor, passes] = SofteningOf(shadowSteps);
    for (auto* wall : walls) wall->SetEnabled(!passes.empty()); // without passes there is no shadow
    // Collects how to undo each change to the object, since its parts may have had different
    // settings before.
    std::vector<std::function<void()>> showAgain;
    for (auto* renderer : object.GetAllBelow<Engine::Renderer>())
        if (auto* body = dynamic_cast<Engine::MeshRenderer*>(renderer)) {
            // Mesh renderers must stay in the scene to throw the shadow, but be invisible
            // themselves. Other renderers are switched off below, and only enabled ones are noted,
            // so that hidden ones stay hidden.
            const auto castsShadows = std::exchange(body->castsShadows, Engine::ShadowCasting::ShadowsOnly);
            showAgain.emplace_back([body, castsShadows] { body->castsShadows = castsShadows; });
        } else if (renderer->IsEnabled()) {
            renderer->SetEnabled(false);
            showAgain.emplace_back([renderer] { renderer->SetEnabled(true); });
        }
    Engine::ShaderValues values = Engine::App().drawing.forAllShaders;
    const auto* item = object.GetBelow<FinalRenderedItem>();
    // The shadow fades with the distance from this point.
    const Vector3 source = item ? item->Object().Position() : object.Position();
    values.SetVector("_shadowSourcePosition", {source.x, source.y, source.z});
    values.SetFloat("_shadowOutFrom", shadowFadeNear);
    values.SetFloat("_shadowOutTo", shadowFadeFar);
    // The shadow picture may be smaller than that of the object. Its place still fits, because
    // texture scale and offset are ratios to the size of its own frame.
    const auto shadow = Render(camera, resultImageSize * (float(resultRenderScale) / float(divisor)),
                               {.ShadowQuality = Engine::ShadowSettings::Quality::Soft,
                                .ShadowResolution = Engine::ShadowSettings::Resolution::Medium,
                                .ShadowDistance = camera.far,
                                .ShadowStrength = shadowStrength},
                               values, shadowLight);
    // Must happen before the next variant or view is photographed, or the object would be missing
    // there. The walls are hidden again for the same picture.
    for (const auto& show : showAgain) show();
    for (auto* wall : walls) wall->SetEnabled(false);
    return MakeNiceShadow(shadow);
}

std::shared_ptr<Texture> FinalRenderer::MakeNiceShadow(std::shared_ptr<Texture> shadow) const {
    // Kept because `shadow` is replaced in the loop, while the divisors refer to the size at the
    // start.
    const int width = shadow->width, height = shadow->height;
    Engine::Material material("SoftShadow");
    material.SetFloat("_BlurFactor", blur);
    for (const int divisor : SofteningOf(shadowSteps).passes) {
        const auto blurred = Engine::App().drawing.Device()->Borrow(width / divisor, height / divisor);
        Engine::ImageEffect::Blit(*shadow, *blurred, material);
        // The next pass reads what this one has drawn. Shrinking and enlarging again spreads the
        // blur further than passes at one size would.
        shadow = blurred;
    }
    return shadow;
}

} // namespace QuonMinigames
