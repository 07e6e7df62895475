#include "engine/content/Content.h"

#include "engine/app/Application.h"
#include "engine/content/CopyOf.h"
#include "engine/content/JsonFields.h"
#include "engine/content/LoadScene.h"
#include "engine/drawing/Atlas.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// An interface that is no component. It checks that a reference can ask for an interface and find
// the component that implements it.
struct Light {
    virtual ~Light() = default;
    virtual void Shine() = 0;
};

struct Lamp : Component, Light {
    int power = 1;
    Base::Color color;
    bool isLoaded = false;
    void Shine() override {}
    void Describe(Base::Fields& f) override { f("power", power)("color", color); }
    // Shows whether a component was told that its template is complete.
    void Loaded() override { isLoaded = true; }
};

struct Owner : Component {};

struct House : Component {
    struct Floor {
        std::string name;
        Ref<SceneObject> door;
        void Describe(Base::Fields& f) { f("name", name)("door", door); }
    };
    Ref<Lamp> lamp, porch, garden, guest;
    Ref<Light> anyLight;
    Ref<Owner> owner;
    std::vector<Floor> floors;
    std::vector<Ref<Lamp>> lamps;
    Ref<Animator> animator;
    Ref<SceneObject> self;
    int rings = 0, created = 0;

    void Ring() { ++rings; }
    // Counts how often the object came to life, which must happen for copies but not for the
    // template.
    void Created() override { ++created; }
    void Describe(Base::Fields& f) override {
        f("lamp", lamp, {.required = true})("porch", porch)("garden", garden)("guest", guest);
        f("anyLight", anyLight)("owner", owner, {.child = "People/Owner"})("floors", floors, {.count = 2});
        // A collected list is filled with the lamps of the tree; the template does not name them.
        f("lamps", lamps, {.collected = true});
        f("animator", animator, {.child = ".", .clips = "Open 0.2 Ring, Idle"})("self", self, {.child = "."});
        f.Action<&House::Ring>("Ring", this);
    }
};

struct Shop : Component {
    Ref<Button> buy, close;
    Ref<Text> title;
    Ref<TextField> name;
    Ref<ScrollView> offers;
    Ref<SceneObject> soldOut;
    Ref<Shop> parent;
    void Describe(Base::Fields& f) override {
        f("title", title)("buy", buy)("close", close, {.child = "Top/Close"})("name", name)("offers", offers);
        f("soldOut", soldOut)("parent", parent);
    }
};

struct Prices : Config {
    int lives = 900;
    // A shared pointer, so configs that refer to each other in a circle keep each other alive.
    std::shared_ptr<Prices> next;
    void Describe(Base::Fields& f) override { f("lives", lives)("next", next); }
};

struct ContentTest : testing::Test {
    // Contains the name of the running test, so tests do not find each other's files. It is
    // declared before `app`, whose settings use it.
    const std::string folder =
        OwnFolder("content-" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
    Application app{{.contentFolder = folder, .dataFolder = folder + "/data"}};
    Content& content = app.content;
    std::vector<std::string> errors;
    // Declared after `errors`, which its handler fills. Tests clear the list before a step whose
    // errors they want to count.
    Base::Connection listening =
        content.LoadingFailed.Subscribe([this](const Base::Error& error) { errors.push_back(error.ToText()); });

    ContentTest() {
        // Files name components and configs by their class, so the classes must be known before a
        // test loads anything.
        content.components.Add<Lamp, Owner, House>();
        content.configs.Add<Prices>();
    }
    ~ContentTest() override { Files::Delete(folder); }

    void Write(const std::string& path, std::string_view text) {
        ASSERT_EQ(Files::Write(folder + "/" + path, text), FileResult::Done);
    }
};

} // namespace

TEST_F(ContentTest, TemplatesCreateTreesWithReferences) {
    Write("templates/Lamp.json",
          R"({"Lamp": {"power": 3}, "children": {"Shade": {}, "Bulb": {"Lamp": {"power": 4}}}})");
    // The path "../House/Front" is wrong on purpose, while the other references can be resolved.
    // The nested lamp changes parts of its own template: it keeps the power of 3, gets a colour
    // and a child "New", and has "Shade" moved to the end because it is listed last.
    Write("templates/Town/House.json", R"({
        "position": [1, 2], "scale": 2, "layer": 5,
        "House": {
            "porch": "Front/Porch",              // a path
            "garden": "far",                     // an id
            "guest": "@Lamp",                    // another template
            "floors": [{"name": "ground", "door": "../House/Front"}, {"door": "Porch"}]
        },
        "children": {
            "lamp": {"template": "Lamp", "Lamp": {"color": "#ff0000"}, "children": {"Bulb": {"active": false}, "New": {}, "Shade": {}}},
            "Front": {"children": [{"name": "Porch", "Lamp": [{"power": 7}, {"power": 8, "enabled": false}]}]},
            "Garden": {"id": "far", "rotation": 90, "Lamp": {}}
        }})");
    const auto house = content.Load<House>("Town/House");
    ASSERT_TRUE(house);
    // A wrong reference is reported with its file, line and field, but the rest of the template is
    // still loaded.
    EXPECT_EQ(errors,
              std::vector<std::string>{"content/templates/Town/House.json: line 7, floors.0.door: there is no object "
                                       "'../House/Front'"});

    SceneObject& object = house->Object();
    EXPECT_EQ(object.Name(), "House");
    EXPECT_EQ(object.GetScene(), nullptr);
    EXPECT_EQ(object.LocalPosition(), Base::Vector3(1, 2, 0));
    // A single number as scale counts for all three axes, and a position of two numbers leaves z
    // at 0.
    EXPECT_EQ(object.LocalScale(), Base::Vector3(2, 2, 2));
    EXPECT_EQ(object.Layer(), 5);
    EXPECT_EQ(house->lamp, object.FindChild("lamp")->Get<Lamp>())
        << "a field without a value must refer to the child of its name";
    EXPECT_EQ(house->lamp->power, 3) << "the value must come from the nested template";
    EXPECT_EQ(house->lamp->color, Base::Color(1, 0, 0, 1));
    EXPECT_FALSE(object.FindChild("lamp/Bulb")->IsActive());
    EXPECT_EQ(object.FindChild("lamp")->ChildCount(), 3u);
    EXPECT_EQ(object.FindChild("lamp")->Children().back()->Name(), "Shade") << "this child has to be the last one";
    EXPECT_EQ(house->self, &object);
    EXPECT_EQ(house->porch->power, 7);
    // Two components of the same class are written as a list, and the second one is switched off.
    EXPECT_FALSE(object.FindDescendant("Porch")->GetAll<Lamp>().at(1)->IsEnabled());
    EXPECT_NEAR(house->garden->Object().LocalEuler().z, 90, 0.01);
    // "@Lamp" refers to the loaded template itself, not to a copy of it.
    EXPECT_EQ(house->guest, content.Load<Lamp>("Lamp").get());
    EXPECT_EQ(house->floors[1].door, object.FindDescendant("Porch"));
    // The lamp and its Bulb, two on the Porch and one in the Garden. Inactive objects and disabled
    // components count, too.
    EXPECT_EQ(house->lamps.size(), 5u);
    EXPECT_TRUE(house->lamp->isLoaded);
    EXPECT_EQ(house->created, 0);

    House& copy = Copy(*house);
    EXPECT_EQ(copy.created, 1);
    EXPECT_EQ(copy.guest, house->guest) << "references to objects outside of the template must be shared by its copies";
    EXPECT_TRUE(CallAction(copy.Object(), "Ring"));
    EXPECT_FALSE(CallAction(copy.Object(), "Sing"));
    // Actions run on the copy they are called for, so the counter of the template stays at 0.
    EXPECT_EQ(copy.rings, 1);
    EXPECT_EQ(house->rings, 0);
}

TEST_F(ContentTest, BrokenTemplateIsLoggedAndReplacedByAStandIn) {
    Write("templates/Broken.json", "{\n\"House\": {,}}");
    // This file can be read as JSON, but its contents are wrong in several ways. Such a template
    // is loaded without the wrong parts, whereas the broken one above has to be replaced as a
    // whole.
    Write("templates/Odd.json",
          R"({"House": {"lampp": 1}, "Hause": {}, "size": 3, "children": {"lamp": {"template": "Odd"}}})");
    content.standIns.Add<House>("Broken");
    const auto standIn = content.Load<House>("Broken");
    ASSERT_TRUE(standIn);
    EXPECT_TRUE(standIn->lamp);
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(errors[0].starts_with("content/templates/Broken.json: line 2")) << errors[0];

    errors.clear();
    EXPECT_TRUE(content.Load<House>("Odd"));
    // An unknown field, an unknown component, no lamp, a wrong size, and a template that contains itself.
    EXPECT_EQ(errors.size(), 5u) << testing::PrintToString(errors);

    errors.clear();
    EXPECT_FALSE(content.Load<SceneObject>("Nowhere"));
    EXPECT_TRUE(errors.empty()) << "asking for a missing template must not count as an error";
    // An address that leads out of the content folder finds nothing.
    EXPECT_FALSE(content.Load<SceneObject>("../../etc/passwd"));
}

TEST_F(ContentTest, StandInContainsAllReferencedParts) {
    content.standIns.Add<House>("Frames/House");
    content.standIns.SetLook<Lamp>(
        {.size = {300, 100}, .decorate = [](Component& lamp, const std::string& label, auto&) {
             lamp.Object().AddChild("Label " + label);
         }});
    const auto house = content.Load<House>("Frames/House");
    ASSERT_TRUE(house && house->lamp && house->porch && house->owner);
    EXPECT_EQ(house->lamp->Object().Name(), "lamp");
    EXPECT_TRUE(house->lamp->Object().FindChild("Label lamp"));
    EXPECT_EQ(house->owner->Object().Parent()->Name(), "People");
    EXPECT_TRUE(house->anyLight) << "the stand-in needs a component with the wanted interface";
    ASSERT_EQ(house->floors.size(), 2u);
    // Each floor needs a door of its own; one door shared by both would hide mistakes in the code
    // that uses them.
    EXPECT_NE(house->floors[0].door, house->floors[1].door);

    // No two lamps overlap.
    const auto lamps = house->Object().GetAllBelow<Lamp>();
    EXPECT_EQ(lamps.size(), 5u);
    for (Lamp* a : lamps)
        for (Lamp* b : lamps) {
            // The look has 100 units for each unit of the world. Two rectangles of 300 by 100 are
            // apart if their middles differ by at least 300 across or by at least 100 upwards.
            const auto distance = (a->Object().Position() - b->Object().Position()) * 100;
            EXPECT_TRUE(a == b || std::abs(distance.x) >= 300 || std::abs(distance.y) >= 100);
        }
}

TEST_F(ContentTest, ButtonsOfAStandInCanBePressed) {
    content.components.Add<Shop>();
    content.standIns.Add<Shop>("Shop");
    Canvas& canvas = AddCanvas("canvas");
    // The copy is placed below a canvas, as real windows are, so its rectangles get positions that
    // can be compared.
    Shop& shop = Copy(*content.Load<Shop>("Shop"), &canvas.Object());
    app.RunFrame(0.1);
    ASSERT_TRUE(shop.title && shop.buy && shop.close && shop.name && shop.offers && shop.soldOut);
    EXPECT_EQ(shop.title->GetText(), "title");
    EXPECT_EQ(shop.buy->Object().GetBelow<Text>()->GetText(), "buy");
    EXPECT_EQ(shop.close->Object().Parent()->Name(), "Top");
    // The reference is satisfied by the shop itself; creating a parent shop would demand another
    // parent, without end.
    EXPECT_EQ(shop.parent, &shop);
    const auto corners = shop.Object().Rectangle()->WorldCorners();
    for (Button* button : shop.Object().GetAllBelow<Button>()) {
        EXPECT_GT(button->Object().Rectangle()->Width(), 100);
        // The buttons have to start right of the left edge and below the upper edge of the shop.
        EXPECT_GT(button->Object().Position().x, corners[0].x);
        EXPECT_LT(button->Object().Position().y, corners[2].y);
    }
}

/// If a template is missing or lacks the component, CopyOf() logs one error and returns a stand-in.
TEST_F(ContentTest, MissingTemplateIsLoggedOnce) {
    content.components.Add<Shop>();
    Write("templates/Lamp.json", R"({"Lamp": {}})");
    Canvas& canvas = AddCanvas("canvas");
    // The first address has no file. The second has one, but without the component Shop.
    for (const char* address : {"Nowhere", "Lamp"}) {
        errors.clear();
        Shop& shop = CopyOf<Shop>(address, &canvas.Object());
        EXPECT_EQ(errors.size(), 1u) << address;
        EXPECT_TRUE(shop.buy && shop.title) << address;
        EXPECT_EQ(shop.Object().Parent(), &canvas.Object());
    }
    EXPECT_FALSE(content.Load<Shop>("Nowhere"));
}

TEST_F(ContentTest, RectanglesArePlacedByShortNotation) {
    // Positions are relative to the anchor, and "stretch" is the distance to the edges of the
    // parent. A rectangle without anchor or pivot uses the middle.
    Write("templates/Panel.json", R"({"size": [400, 300], "children": {
        "Title": {"Text": {"text": "Shop", "align": "right"}, "anchor": "top", "position": [0, -40], "size": [200, 60]},
        "Shade": {"stretch": 10, "Image": {"kind": "filled"}},
        "Coin": {"anchor": [1, 0], "pivot": [1, 0]},
        "Bar": {"size": [200, 40], "pivot": [0, 0.5], "children": {"End": {"anchor": "right", "size": [9, 9]}}}}})");
    const auto panel = content.Load<SceneObject>("Panel");
    EXPECT_TRUE(errors.empty());
    // The upper edge of a panel of 300 is 150 above its middle; 40 below that is 110.
    EXPECT_EQ(panel->FindChild("Title")->LocalPosition(), Base::Vector3(0, 110, 0));
    EXPECT_EQ(panel->FindChild("Title")->Rectangle()->Size(), Base::Vector2(200, 60));
    // A margin of 10 on both sides takes 20 from 400 and from 300.
    EXPECT_EQ(panel->FindChild("Shade")->Rectangle()->Size(), Base::Vector2(380, 280));
    EXPECT_EQ(panel->FindChild("Coin")->LocalPosition(), Base::Vector3(200, -150, 0));
    // The pivot of the bar is at its left edge, so its right edge is a full width of 200 away.
    EXPECT_EQ(panel->FindChild("Bar")->FindChild("End")->LocalPosition(), Base::Vector3(200, 0, 0));
}

TEST_F(ContentTest, ClipsCanBeFilesOrInline) {
    const char* clip = R"({"length": 1, "tracks": [{"field": "power", "curve": [[0, 0], [1, 10]]}]})";
    // The same clip is used twice: as a file that the state "Rise" names, and written directly
    // into the state "Again".
    Write("clips/Lamp/Rise.json", clip);
    Write("templates/Lamp.json", std::string(R"({"Lamp": {}, "Animator": {"plan": {"layers": [{"states": [
        {"name": "Rise", "clip": "Lamp/Rise", "transitions": [{"to": "Again", "after": 1}]},
        {"name": "Again", "clip": )") +
                                     clip + "}]}]}}}");
    Lamp& lamp = Copy(*content.Load<Lamp>("Lamp"));
    auto& animator = *lamp.Object().Get<Animator>();
    animator.Advance(0.5f);
    EXPECT_EQ(animator.Current().name, "Rise");
    // After half of its second, the curve from 0 to 10 is at 5. The field is an int, so the
    // animated number has to be converted.
    EXPECT_EQ(lamp.power, 5);
    // 0.5 and 0.8 seconds pass the length of 1, after which the transition to "Again" is due.
    animator.Advance(0.8f);
    animator.Advance(0.1f);
    EXPECT_EQ(animator.Current().name, "Again");

    content.standIns.Add<House>("House");
    House& house = Copy(*content.Load<House>("House"));
    EXPECT_TRUE(house.animator->Play("Open"));
    // 0.3 seconds pass the end of the clip of 0.2 seconds, so its event has to come exactly once.
    house.animator->Advance(0.3f);
    EXPECT_EQ(house.rings, 1) << "the clip of a stand-in has to call the action that its hint names";
}

TEST_F(ContentTest, MaterialsAndPicturesAreLoadedFromFiles) {
    Texture picture(2, 1);
    picture.SetPixel(1, 0, {1, 0, 0, 1});
    Write("art/dot.blocks", ToBlocksFile(picture));
    Write("materials/Red.json",
          R"({"shader": "Sprite", "colors": {"_Color": "#ff0000"}, "textures": {"_MainTex": "dot"}, "none": 1})");
    Write("templates/Eye.json", R"({"layer": "UI", "Camera": {"layers": "Default, 9", "clear": "depth"},
        "SpriteRenderer": {"material": "Red", "sortingLayer": "m3Upper"}})");
    const auto eye = content.Load<SceneObject>("Eye");
    EXPECT_EQ(errors.size(), 1u) << testing::PrintToString(errors); // materials have no field "none"
    EXPECT_EQ(eye->Layer(), 5);
    // Layers may be given by name or number: "Default" is bit 0 and 9 is bit 9, so the mask is 1 +
    // 512.
    EXPECT_EQ(eye->Get<Camera>()->layers, 1u + (1u << 9));
    EXPECT_EQ(eye->Get<Camera>()->clear, Clear::Depth);
    const auto& material = *eye->Get<SpriteRenderer>()->SharedMaterial();
    EXPECT_EQ(material.Color("_Color"), Base::Color(1, 0, 0, 1));
    // Written back to JSON, a material becomes its address and a mask its layer names, so the
    // result can be loaded again.
    EXPECT_EQ(ToJson(*eye->Get<SpriteRenderer>())["material"].Text(), "Red");
    EXPECT_EQ(ToJson(*eye->Get<Camera>())["layers"].Text(), "Default, 9");
}

TEST_F(ContentTest, SpritesAreFoundInTheirAtlas) {
    Write("art/ui.png", ToPng(Texture(4, 4)));
    // The atlas names its picture first and then its sprites. A sprite is addressed by the atlas
    // and its own name, here "ui/Coin".
    Write("art/ui.atlas", "ui.png\n 0 0 2 2 2 2 0 0 0.5 0.5 0 0 0 0 100 Coin\n");
    Write("templates/Coin.json", R"({"SpriteRenderer": {"sprite": "ui/Coin"}})");
    EXPECT_TRUE(content.Load<Sprite>("ui/Coin")->texture);
    // The atlas exists but has no such sprite, so the result is empty.
    EXPECT_FALSE(content.Load<Sprite>("ui/Star"));
    EXPECT_TRUE(content.Load<SpriteRenderer>("Coin")->sprite);
}

TEST_F(ContentTest, ConfigsAreSharedAndKnowTheirClass) {
    Write("configs/Records/Prices.json", R"({"lives": 500, "next": "Records/Sale"})");
    // Refers back to the first config, which is still being loaded at that moment. It must be
    // found there and not loaded anew, or loading would not end.
    Write("configs/Records/Sale.json", R"({"$type": "Prices", "lives": 100, "next": "Configs/Records/Prices"})");
    Write("configs/Records/Wrong.json", R"({"$type": "Nothing"})");
    const auto prices = content.Load<Prices>("Configs/Records/Prices");
    ASSERT_TRUE(prices && prices->next);
    EXPECT_EQ(prices->next->lives, 100);
    EXPECT_EQ(prices->next->next, prices) << "configs must be able to refer to each other in a circle";
    EXPECT_EQ(prices->next->name, "Sale");
    // The leading "Configs/" may be left out; both addresses lead to the same object.
    EXPECT_EQ(content.Load<Prices>("Records/Prices"), prices);

    const auto all = content.LoadAll<Config>("Configs/Records");
    // The third file names an unknown class. It is reported and left out, and the others are
    // returned.
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(errors, std::vector<std::string>{
                          "content/configs/Records/Wrong.json: $type: There is no class 'Nothing' of configs"});

    // The copy has its own numbers but shares the configs that it refers to.
    auto copy = content.CopyOf(*prices);
    copy->lives = 1;
    EXPECT_EQ(prices->lives, 500);
    EXPECT_EQ(copy->next, prices->next);
    EXPECT_EQ(content.Load<Prices>("Elsewhere/Prices")->lives, 900)
        << "a config without a file must have the defaults of its class";
    // The defaults returned for an address without a file do not make that address exist.
    EXPECT_TRUE(content.Has<Prices>("Records/Prices") && !content.Has<Prices>("Elsewhere/Prices"));
    prices->next->next.reset(); // a circle of configs would never be deleted
}

TEST_F(ContentTest, AssetLinksAnswerOnceAndInOrder) {
    Write("templates/Lamp.json", R"({"Lamp": {"power": 3}})");
    std::string answers;
    AssetLink<Lamp> link("Lamp"), second("Lamp"), missing("Nowhere"), dropped("Lamp");
    const auto receiveAs = [&](const char* name) {
        return
            [&answers, name](std::shared_ptr<Lamp> lamp) { answers += name + std::to_string(lamp ? lamp->power : 0); };
    };
    // The Release() at the end gives back the handle of this call. The answer still comes, because
    // the link itself holds on to its load.
    link.Load().WhenDone(receiveAs("a")).Release();
    dropped.Load().WhenDone(receiveAs("x")).Release();
    second.Load().WhenDone(receiveAs("b")).Release();
    link.Load().WhenDone(receiveAs("c")).Release(); // joins the first load of this link
    missing.Load().WhenDone(receiveAs("m")).Release();
    // Releasing the link itself before its load is done cancels the answer, so "x" must not
    // appear.
    dropped.Release();
    EXPECT_EQ(answers, "");
    EXPECT_FALSE(link.Current().IsDone());
    for (int i = 0; i < 3; ++i) app.RunFrame(0.1);
    // "c" comes before "b" although it was requested later, because it joined the load of "a". The
    // missing asset answers with an empty pointer, written as 0.
    EXPECT_EQ(answers, "a3c3b3m0");
    EXPECT_EQ(errors, std::vector<std::string>{"Nowhere: There is no such asset"});
    EXPECT_TRUE(missing.Current().HasFailed());
    EXPECT_EQ(link.Result(), second.Result());

    AssetLink<SceneObject> late("Lamp");
    // The asset is already loaded here, so the receiver runs inside of WhenDone(), before the next
    // line.
    late.Load().WhenDone([&](std::shared_ptr<SceneObject>) { answers += "!"; }).Release();
    EXPECT_TRUE(answers.ends_with("!")) << "a loaded asset must be returned at once";

    Write("templates/Nowhere.json", "{\"Lamp\": {}}");
    // Wait() finishes the load without a frame. The earlier failure must not be remembered as the
    // result.
    missing.Load().Wait();
    EXPECT_TRUE(missing.Result()) << "a failed asset must be loaded once its file exists";
}

/// While nobody watches the game, as in tests, a frame waits until everything is loaded (see FramePatience). So tests
/// do not depend on the speed of the machine.
TEST_F(ContentTest, LoadingTakesOneFrameWhileNobodyWatches) {
    std::string lamps;
    // Two thousand children make each file large enough that loading takes noticeable time.
    for (int i = 0; i < 2000; ++i) lamps += (i ? ", " : "") + std::string(R"({"Lamp": {"power": 3}})");
    std::vector<AssetLink<SceneObject>> streets;
    for (const char* name : {"First", "Second", "Third"}) {
        Write(std::string("templates/") + name + ".json", R"({"children": [)" + lamps + "]}");
        streets.emplace_back(name).Load();
    }
    // A single frame has to finish all three loads, whose links are kept in the list so that they
    // are not cancelled.
    app.RunFrame(0.1);
    for (const auto& street : streets) EXPECT_TRUE(street.Result()) << street.Address();
}

TEST_F(ContentTest, UnusedAssetsAreUnloaded) {
    Write("templates/Lamp.json", R"({"Lamp": {}, "children": {"Bulb": {"Lamp": {}}}})");
    Write("templates/House.json", R"({"House": {"lamp": "@Lamp"}})");
    AssetLink<SceneObject> first("Lamp"), second("Lamp");
    first.Load().Wait();
    second.Load().Wait();
    // A Ref does not keep its object alive; it becomes empty when the object is deleted. So it can
    // show when the template is unloaded.
    Ref<SceneObject> lamp = first.Result().get();
    const int id = lamp->Id();
    // The second link still uses the template, so it must stay.
    first.Release();
    EXPECT_TRUE(lamp);
    second.Release();
    EXPECT_FALSE(lamp) << "the last release has to unload the template";

    // Weak pointers let the test watch the templates without counting as users of them.
    const std::weak_ptr<SceneObject> again = content.Load<SceneObject>("Lamp");
    EXPECT_EQ(again.lock()->Id(), id) << "a template that is loaded again must keep its id";
    const std::weak_ptr<House> house = content.Load<House>("House");
    House& copy = Copy(*house.lock());
    // Nobody uses the template of the house any more, so it goes. Its copy lives on and refers to
    // the lamp, which therefore has to stay.
    content.UnloadUnused();
    EXPECT_TRUE(house.expired());
    EXPECT_TRUE(copy.lamp) << "a template must stay loaded while a copy refers to it";
    // With the copy, the last reference to the lamp ends, and the next unloading may delete its
    // template.
    copy.Object().DestroyNow();
    app.RunFrame(0.1);
    content.UnloadUnused();
    EXPECT_TRUE(again.expired());
}

TEST_F(ContentTest, CopiesCanBeMadeAsynchronously) {
    Write("templates/Lamp.json", R"({"Lamp": {}})");
    SceneObject& room = app.scenes.Add("room");
    Copying copying = content.StartCopying("Lamp", &room);
    SceneObject* received = nullptr;
    copying.WhenDone([&](SceneObject* copy) { received = copy; }).Release();
    // Starting only makes a request; the copy appears below `room` during the next frame.
    EXPECT_EQ(room.ChildCount(), 0u);
    app.RunFrame(0.1);
    ASSERT_EQ(room.ChildCount(), 1u);
    EXPECT_EQ(received, &room.Child(0));
    EXPECT_EQ(copying.Result(), received);
    // Giving up a finished copying also destroys the copy it made, which is gone after the next
    // frame.
    copying.Release();
    app.RunFrame(0.1);
    EXPECT_EQ(room.ChildCount(), 0u);

    // There is no template "Lamp2". As the request is released before a frame runs, it must not
    // log an error, which the last line of this test checks.
    Copying never = content.StartCopying("Lamp2", &room);
    never.Release();
    AssetLoad check = content.CheckFolder();
    EXPECT_FALSE(check.IsDone());
    app.RunFrame(0.1);
    EXPECT_TRUE(check.IsDone() && !check.HasFailed());
    EXPECT_TRUE(errors.empty());
}

TEST_F(ContentTest, TemplateOfASceneBecomesItsRootObjects) {
    // The children of the template become the roots of the scene. A path that starts with a slash
    // is looked up from there, so the house finds the lamp beside it.
    Files::Write(folder + "/templates/Scenes/Street.json",
                 R"({"children": {"House": {"House": {"lamp": "/Lamp"}}, "Lamp": {"Lamp": {"power": 7}}}})");
    std::string order;
    LoadScene("Street", [&](Scene* scene) { order += scene && scene->Roots().size() == 2 ? "loaded " : "wrong "; });
    // A scene that does not exist must still answer, with a null pointer, and after the scene
    // requested before it.
    LoadScene("Nowhere", [&](Scene* scene) { order += scene ? "wrong " : "none "; });
    // Neither callback may run inside of LoadScene(); the answers come with the frames below.
    EXPECT_EQ(order, "");
    for (int i = 0; i < 4; ++i) app.RunFrame(0.1);
    EXPECT_EQ(order, "loaded none ");
    ASSERT_TRUE(app.scenes.Find<House>());
    EXPECT_EQ(app.scenes.Find<House>()->lamp->power, 7);
}
