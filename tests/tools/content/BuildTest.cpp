/*
 * Builds small content folders from pictures, levels, texts and sound recipes, and compares the
 * results or the error with what was written. The fixture holds a source and a result folder; a
 * test writes sources, runs ContentBuild::Build and loads what came out with the classes of the
 * engine. As the result folder stays between the builds of one test, a second build shows what is
 * kept, replaced or deleted. SoundBuildTest adds the way from a recipe to samples. The last test
 * calls MissingNames, which works on the sources without a build.
 */
#include "tools/content/Build.h"

#include "engine/drawing/Atlas.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/sound/SoundClip.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/composition/Rules.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/levels/DataSerializer.h"
#include "serializer/DataClasses.h"
#include "tests/OwnFolder.h"
#include "tools/content/MissingNames.h"

#include <gmock/gmock.h>

#include <filesystem>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

struct ContentBuildTest : testing::Test {
    fs::path folder = OwnFolder("content-build-test");
    // Both paths are made from `folder`, so they must be declared after it: members are
    // initialized in the order of their declaration.
    fs::path content = folder / "content", built = folder / "built";

    ~ContentBuildTest() override { fs::remove_all(folder); }
    // A failed ASSERT leaves just this function, not the test that called it, so the test goes on
    // without the file. ASSERT also requires that the function returns void.
    void Write(const std::string& file, const std::string& text) {
        ASSERT_EQ(Files::Write((content / file).string(), text), FileResult::Done);
    }
    /// Returns an SVG drawing of 40 x 30 pixels with a blue rectangle.
    static std::string Drawing(const std::string& attributes, const std::string& rect) {
        // The attributes go into the svg element, where the build finds its settings such as
        // data-pivot, data-border or data-grid. They may be empty.
        return "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='30' " + attributes + "><rect " + rect +
               " fill='#00f'/></svg>";
    }
    // Reads a part of 1 x 1 pixel. Fractions of the point are cut off, so the centre of a sprite
    // with an odd size gives the pixel that contains it.
    static Base::Color PixelAt(const Atlas& atlas, Base::Vector2 point) {
        return ReadPart(*atlas.texture, int(point.x), int(point.y), 1, 1)->Pixel(0, 0);
    }
};

} // namespace

TEST_F(ContentBuildTest, PacksPicturesIntoAtlases) {
    Write("art/ui/Icon.svg",
          Drawing("data-pivot=\"0.5 0\" data-pixels-per-unit=\"50\"", "x='10' y='5' width='20' height='15'"));
    Write("art/ui/Panel.svg", Drawing("data-border=\"4 3 2 1\"", "x='10' y='5' width='20' height='15'"));
    Write("art/ui/Other.svg", Drawing("", "width='40' height='30'"));
    Write("levels/1.json", "{}");
    ContentBuild::Build(content, built);
    EXPECT_EQ(Files::Read((built / "levels/1.json").string()), "{}");

    const auto atlas = Atlas::Load((built / "art/ui.atlas").string());
    ASSERT_TRUE(atlas) << atlas.GetError().ToText();
    const Sprite& icon = *atlas->Find("Icon");
    EXPECT_EQ(icon.pixelSize, Base::Vector2(40, 30));
    // In the drawing, y counts downwards: the rectangle ends at 5 + 15 = 20 of 30, which leaves 10
    // pixels below it. The other 10 are the empty columns on its left.
    EXPECT_EQ(icon.trimmed, Base::Vector2(10, 10)); // from the lower left corner
    EXPECT_EQ(icon.rectangle.Size(), Base::Vector2(20, 15));
    EXPECT_EQ(icon.pivot, Base::Vector2(0.5f, 0));
    EXPECT_EQ(icon.pixelsPerUnit, 50);
    const Sprite& panel = *atlas->Find("Panel");
    EXPECT_EQ(panel.rectangle.Size(), Base::Vector2(40, 30)) << "a sprite with a border must not be trimmed";
    EXPECT_EQ(panel.border, (Sprite::Border{4, 3, 2, 1}));

    // The centre is blue in trimmed and untrimmed sprites alike: in Panel, the point (20, 15) lies
    // within the rectangle, which covers 10 to 30 across and 10 to 25 up.
    for (auto& [name, sprite] : atlas->sprites) {
        EXPECT_EQ(PixelAt(*atlas, sprite->rectangle.Center()), Base::Color(0, 0, 1, 1)) << name;
        // A sprite overlaps itself, so that pair is left out. Textures are not compared, so the
        // check relies on these three small pictures sharing one.
        for (auto& [otherName, other] : atlas->sprites)
            EXPECT_TRUE(sprite == other || !sprite->rectangle.Overlaps(other->rectangle)) << name << otherName;
    }
}

TEST_F(ContentBuildTest, PicturesUsedTogetherShareAnAtlas) {
    // A height of 400 is the same for the whole test, so the width alone decides how large a
    // picture is.
    const auto draw = [&](const std::string& name, int width) {
        const std::string size = "width='" + std::to_string(width) + "' height='400'";
        Write("art/board/" + name + ".svg",
              "<svg xmlns='http://www.w3.org/2000/svg' " + size + "><rect " + size + " fill='#00f'/></svg>");
    };
    for (const char* name : {"Box1", "Box2", "Chip", "Coin", "Star", "Goal"}) draw(name, 300);
    draw("Dot", 10);
    draw("Wall", 900);
    // Box1 and Box2 occur in this template alone. Chip also occurs in Chip.json of the same
    // folder, while Coin and Star occur in templates of two folders, board and windows. Goal is in
    // no template. These differences lead to the groups expected below.
    Write("templates/board/Box.json", R"({"a": "board/Box1", "b": "board/Box2", "c": "board/Chip"})");
    Write("templates/board/Chip.json", R"({"a": "board/Chip", "b": "board/Coin", "c": "board/Wall"})");
    Write("templates/board/Dot.json", R"({"a": "board/Dot", "b": "board/Star"})");
    Write("templates/windows/Coin.json", R"({"a": "board/Coin", "b": "board/Star"})");
    // Builds, then returns the sprites of the folder grouped by the picture that holds them. The
    // key is the file name of the texture without folder and extension; the value joins the sprite
    // names in the order of the atlas, with a space after each.
    const auto pictures = [&] {
        ContentBuild::Build(content, built);
        const auto atlas = Atlas::Load((built / "art/board.atlas").string());
        std::map<std::string, std::string> names;
        for (auto& [name, sprite] : atlas->sprites) names[fs::path(sprite->texture->name).stem()] += name + " ";
        return names;
    };
    EXPECT_THAT(pictures(),
                testing::ElementsAre(testing::Pair("board", "Chip Dot Goal "), // Dot is too small alone
                                     testing::Pair("board Wall", "Wall "), testing::Pair("board of Box", "Box1 Box2 "),
                                     testing::Pair("board of all", "Coin Star ")));
    // Coin now occurs just in Chip.json and Star in no template, so no sprite is left for the
    // picture shared by several folders. The number of pictures stays 4, so another one must have
    // taken its place.
    Write("templates/windows/Coin.json", "{}");
    Write("templates/board/Dot.json", "{}");
    EXPECT_EQ(pictures().size(), 4u);
    EXPECT_FALSE(fs::exists(built / "art/board of all.blocks")) << "a picture without sprites must be deleted";
    fs::remove_all(content / "art/board");
    ContentBuild::Build(content, built);
    // The folder `art` itself must remain, because is_empty throws for a path that does not exist.
    EXPECT_TRUE(fs::is_empty(built / "art")) << "the pictures of a deleted folder must be deleted";
}

TEST_F(ContentBuildTest, CutsSheetsIntoSprites) {
    // The grid has 2 columns and 3 rows, so a piece measures 40 / 2 = 20 by 30 / 3 = 10 pixels.
    // The blue rectangle fills the right piece of the middle row. Counted row by row from 0, that
    // is 1 * 2 + 1 = 3.
    Write("art/tiles/Sheet.svg", Drawing("data-grid=\"2 3\"", "x='20' y='10' width='20' height='10'"));
    ContentBuild::Build(content, built);
    const auto atlas = Atlas::Load((built / "art/tiles.atlas").string());
    ASSERT_TRUE(atlas) << atlas.GetError().ToText();
    for (int i = 0; i < 6; ++i) {
        const auto piece = atlas->Find("Sheet " + std::to_string(i));
        ASSERT_TRUE(piece) << i;
        // Five of the pieces are fully transparent, yet they must keep their full size and must
        // not be trimmed away.
        EXPECT_EQ(piece->rectangle.Size(), Base::Vector2(20, 10));
        EXPECT_EQ(PixelAt(*atlas, piece->rectangle.Center()).a, i == 3 ? 1 : 0) << i;
    }
}

TEST_F(ContentBuildTest, DrawsVariantsInTurn) {
    // The numbers in the file name are a range: one drawing gives the pictures Flag7 to Flag12. Of
    // the shapes in the marked group, a variant shows one.
    Write("art/Flag7-12.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4'><g data-one-of='colour'>"
                              "<rect width='4' height='4' fill='#f00'/><rect width='4' height='4' fill='#0f0'/>"
                              "<rect width='4' height='4' fill='#00f'/></g></svg>");
    ContentBuild::Build(content, built);
    // Each colour fills one channel of its own and is opaque. The sum therefore tells how often
    // each was drawn, whatever their order: two red flags give 2 in the red channel, and six flags
    // give an alpha of 6.
    Base::Color sum = Base::Color::Clear;
    for (int i = 7; i <= 12; ++i) {
        const std::string name = "Flag" + std::to_string(i);
        const auto atlas = Atlas::Load((built / "art" / (name + ".atlas")).string());
        ASSERT_TRUE(atlas) << atlas.GetError().ToText();
        sum = sum + PixelAt(*atlas, atlas->Find(name)->rectangle.Center());
    }
    EXPECT_EQ(sum, Base::Color(2, 2, 2, 6)) << "6 variants must use each of the 3 colours twice";
    EXPECT_FALSE(fs::exists(built / "art/Flag13.atlas"));
}

TEST_F(ContentBuildTest, FullAtlasContinuesInAnotherPicture) {
    // Two such pictures would need 4200 pixels if stacked, or 8000 side by side. One atlas file
    // must still list both, with sprites that point to different textures.
    const std::string large = "<svg xmlns='http://www.w3.org/2000/svg' width='4000' height='2100'>"
                              "<rect width='4000' height='2100' fill='#00f'/></svg>";
    Write("art/ui/A.svg", large);
    Write("art/ui/B.svg", large);
    ContentBuild::Build(content, built);
    const auto atlas = Atlas::Load((built / "art/ui.atlas").string());
    ASSERT_TRUE(atlas) << atlas.GetError().ToText();
    const Sprite &a = *atlas->Find("A"), &b = *atlas->Find("B");
    EXPECT_NE(a.texture, b.texture);
    EXPECT_EQ(b.rectangle.Size(), Base::Vector2(4000, 2100));
}

TEST_F(ContentBuildTest, RebuildsOnlyChangedFiles) {
    Write("art/ui/Icon.svg", Drawing("", "width='4' height='4'"));
    Write("texts/a.txt", "a");
    Write("texts/b.txt", "b");
    ContentBuild::Build(content, built);
    // Replaces a result by a text that no build would write. If it is still there after the next
    // build, that file was not built again.
    const auto mark = [&](const char* file) {
        EXPECT_EQ(Files::Write((built / file).string(), "kept"), FileResult::Done);
    };
    for (const char* file : {"art/ui.atlas", "texts/a.txt", "texts/b.txt"}) mark(file);
    const fs::path icon = content / "art/ui/Icon.svg";
    // The new time comes with the same bytes, so a changed time alone must not count as a change.
    fs::last_write_time(icon, fs::last_write_time(icon) + std::chrono::hours(1)); // as in a new checkout
    Write("texts/b.txt", "new b");
    // A deleted source must take its result with it, even though that result was overwritten by
    // hand.
    fs::remove(content / "texts/a.txt");
    ContentBuild::Build(content, built);
    EXPECT_EQ(Files::Read((built / "art/ui.atlas").string()), "kept") << "an unchanged folder must not be built again";
    EXPECT_EQ(Files::Read((built / "texts/b.txt").string()), "new b");
    EXPECT_FALSE(fs::exists(built / "texts/a.txt"));
}

TEST_F(ContentBuildTest, ErrorInOneFileKeepsOtherResults) {
    Write("art/ui/Bad.svg", "<svg");
    Write("texts/a.txt", "a");
    EXPECT_THROW(ContentBuild::Build(content, built), std::runtime_error);
    const std::string result = (built / "texts/a.txt").string();
    // Nothing changes between the two builds. The second must report the broken picture again, but
    // it must also remember that a.txt was finished and leave the marked result in place.
    EXPECT_EQ(Files::Write(result, "kept"), FileResult::Done);
    EXPECT_THROW(ContentBuild::Build(content, built), std::runtime_error);
    EXPECT_EQ(Files::Read(result), "kept");
}

TEST_F(ContentBuildTest, ErrorsNameTheInvalidPicture) {
    // A valid picture in the same folder makes sure that the message has to single out the faulty
    // one, as both go into one atlas.
    Write("art/ui/Good.svg", Drawing("", "width='4' height='4'"));
    // The first text is cut off and cannot be parsed. The second is well-formed, but its border
    // has two numbers instead of four.
    for (const std::string faulty :
         {"<svg", "<svg xmlns='http://www.w3.org/2000/svg' width='4' height='4' data-border=\"1 2\"/>"}) {
        Write("art/ui/Bad.svg", faulty);
        try {
            ContentBuild::Build(content, built);
            // Unlike FAIL, this does not return, so the second faulty text is tried even if the
            // first raised no error.
            ADD_FAILURE() << "no error for " << faulty;
        } catch (const std::exception& error) {
            EXPECT_NE(std::string(error.what()).find("Bad.svg"), std::string::npos) << error.what();
        }
    }
}

TEST_F(ContentBuildTest, ConvertsLevelsFromTexts) {
    // The result has the extension .bytes, and the text itself must not be copied to the game.
    Write("levels/main/0001.txt", "moves 5\ngoal 3 red\nseeds 4\nboard\n***\n.#.\n");
    ContentBuild::Build(content, built);
    EXPECT_FALSE(exists(built / "levels/main/0001.txt"));

    OrderedSerializer::DataClasses classes;
    Puzzle::Match3::AddMatch3Classes(classes);
    const std::string bytes = Files::Read((built / "levels/main/0001.bytes").string()).value();
    const auto level = Puzzle::DataSerializer(classes).Deserialize<Puzzle::LevelData>(
        {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    ASSERT_TRUE(level);
    EXPECT_EQ(level->GameData->SeedsList, std::vector{4});
    // The # is in column 1 of the last line of the board, so rows count from the bottom: the last
    // line is row 0.
    EXPECT_FALSE(level->GameData->BoardData->GetCellDataAt(1, 0).IsActive);

    Write("levels/main/0002.txt", "moves many\nboard\n***\n");
    try {
        ContentBuild::Build(content, built);
        FAIL() << "no error for a level with wrong moves";
    } catch (const std::exception& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("0002.txt: line 1: \"many\" is no number"));
    }
}

/// Builds sounds from recipes, and checks their samples.
class SoundBuildTest : public ContentBuildTest {
protected:
    // Every call replaces the same recipe and builds again, so a test can compare several sounds
    // in turn. An error of the build leaves as an exception, which the tests of wrong recipes
    // expect.
    std::shared_ptr<SoundClip> MakeSound(const std::string& recipe) {
        Write("sounds/Bell.synth", recipe);
        ContentBuild::Build(content, built);
        return SoundClip::Load((built / "sounds/Bell.ogg").string());
    }
    /// Builds a sound from a recipe with this voice only.
    std::shared_ptr<SoundClip> MakeVoice(const std::string& voice) {
        return MakeSound(R"({"voices": [)" + voice + "]}");
    }

    static std::vector<std::int16_t> Samples(const SoundClip& clip) { return clip.Read(0, clip.Frames()); }
    // There must be at least one sample, as the result of max_element is read without a check. The
    // projection takes an int, so even -32768 has an absolute value that fits.
    static int Loudest(const std::vector<std::int16_t>& samples) {
        return std::abs(*std::ranges::max_element(samples, {}, [](int sample) { return std::abs(sample); }));
    }
    /// Returns the number of waves in a tenth of a second that begins after `tenths` tenths.
    static int Waves(const SoundClip& clip, int tenths = 0) {
        // At 44100 samples per second, 4410 are a tenth of a second. A tone of 440 Hz thus gives
        // about 44 waves.
        const auto part = clip.Read(std::size_t(tenths) * 4410, 4410);
        int waves = 0;
        // Counts the steps from below zero to zero or above. A wave has one of them, but the part
        // may begin in the middle of a wave, so callers allow a difference of 1.
        for (std::size_t i = 1; i < part.size(); ++i) waves += part[i - 1] < 0 && part[i] >= 0;
        return waves;
    }
};

TEST_F(SoundBuildTest, PlaysNotesInSequence) {
    // Each sign takes a step of 0.25 s, and the dot is a rest. A4 starts at 0 and A5 at 0.5 s,
    // where it fades for 0.2 s, so the sound ends at 0.7 s.
    const auto bell = MakeVoice(R"({"notes": ["A4 . A5"], "step": 0.25, "decay": 0.2})");
    ASSERT_TRUE(bell);
    EXPECT_NEAR(bell->Length(), 0.7, 0.02) << "the sound must end when its last note has faded";
    EXPECT_NEAR(Samples(*bell).front(), 0, 40) << "the sound must not click at its beginning";
    EXPECT_NEAR(Samples(*bell).back(), 0, 10);
    // This part reaches from 0.22 to 0.47 s: after the first note has faded, and before the second
    // starts at 0.5 s.
    EXPECT_LT(Loudest(bell->Read(44100 * 22 / 100, 44100 / 4)), 10) << "the sound must be silent between the notes";
    EXPECT_NEAR(Waves(*bell), 44, 1);
    EXPECT_NEAR(Waves(*bell, 5), 88, 1);

    EXPECT_THROW(MakeVoice(R"({"notes": ["H4"]})"), std::runtime_error);
    EXPECT_THROW(MakeVoice(R"({"tone": "A4"})"), std::runtime_error);
    EXPECT_THROW(MakeVoice(R"({"says": "xylophone"})"), std::runtime_error);
}

TEST_F(SoundBuildTest, LoopsWithoutAGap) {
    // Four steps of 0.25 s make a loop of 1 s. E5 starts at 0.75 s and fades for 1 s, so most of
    // it lies beyond the end and must be mixed into the beginning instead of making the sound
    // longer.
    const auto loop = MakeSound(R"({"loop": true, "voices": [{"notes": ["A4 - - E5"], "step": 0.25, "decay": 1}]})");
    ASSERT_TRUE(loop);
    EXPECT_FLOAT_EQ(loop->Length(), 1);
    EXPECT_GT(Loudest(loop->Read(0, 100)), 100) << "the last note must go on at the beginning of the loop";
    EXPECT_LT(std::abs(Samples(*loop).front() - Samples(*loop).back()), 1500)
        << "the end of a loop must not jump to its beginning";
}

TEST_F(SoundBuildTest, AppliesTheConfiguredLoudness) {
    const auto loudest = [&](const std::string& loudness) {
        return Loudest(
            Samples(*MakeSound(R"({"loudness": )" + loudness + R"(, "voices": [{"notes": ["A4"], "decay": 1}]})")));
    };
    const int soft = loudest("-26"), loud = loudest("-20");
    // 6 decibels more multiply the samples by 10^(6 / 20), which is about 1.995.
    EXPECT_NEAR(double(loud) / soft, 2, 0.02);
    EXPECT_LT(loudest("-2"), 32767) << "loud samples must be compressed, not cut off";
}

TEST_F(SoundBuildTest, ReadsInstrumentsFromTheirFile) {
    // The file stays for the whole test, while MakeVoice replaces the recipe alone, so the voices
    // below share these instruments.
    Write("sounds/Instruments.json", R"({"Harp": {"string": 0.3, "decay": 0.8}, "Wind": {"noise": true}})");
    const auto harp = MakeVoice(R"({"instrument": "Harp", "notes": ["A4"]})");
    ASSERT_TRUE(harp);
    // Measured from 0.3 s on, when the tone has been fading for a while, since a string could
    // drift from 440 Hz by then.
    EXPECT_NEAR(Waves(*harp, 3), 44, 1) << "a string must keep its pitch";
    EXPECT_GT(harp->Length(), 0.5);
    EXPECT_LT(MakeVoice(R"({"instrument": "Harp", "decay": 0.2})")->Length(), 0.25)
        << "a shorter decay of the voice must replace that of the instrument";
    EXPECT_FALSE(exists(built / "sounds/Instruments.json"))
        << "the file of instruments must not become a part of the game";
    EXPECT_THROW(MakeVoice(R"({"instrument": "Tuba"})"), std::runtime_error);
}

TEST_F(ContentBuildTest, RejectsDuplicateNamesInJson) {
    // Each of the two members is valid by itself. The repeated name must be an error, since a
    // reader that keeps one of them would drop the other without notice.
    Write("Window.json", R"({"children": {"Info": {"size": 1}, "Info": {"size": 2}}})");
    EXPECT_THROW(ContentBuild::Build(content, built), std::runtime_error);
}

TEST_F(ContentBuildTest, RejectsContentThatWouldBeInvisible) {
    const std::string level = "moves 5\ngoal 3 red\nboard\n***\n...\n";
    // Builds the content with one more file. Returns the error, or "" without one.
    const auto errorOf = [&](const std::string& file, const std::string& text) -> std::string {
        Write(file, text);
        try {
            ContentBuild::Build(content, built);
        } catch (const std::exception& error) {
            // The faulty file must go, or the next case would fail because of it. This also lets
            // two cases below use the name 0002.txt. A file without an error stays.
            fs::remove(content / file);
            return error.what();
        }
        return "";
    };
    Write("levels/main/0001.txt", level);
    // The result of 0001.txt is 0001.bytes as well, so two sources would write one file. The
    // message must name both.
    EXPECT_THAT(errorOf("levels/main/0001.bytes", "x"), testing::AllOf(testing::HasSubstr("levels/main/0001.txt"),
                                                                       testing::HasSubstr("levels/main/0001.bytes: ")));
    EXPECT_THAT(errorOf("art/ui/Star.png", "x"), testing::HasSubstr("Star.png"));
    EXPECT_THAT(errorOf("levels/main/0002.txt", "guide Move says hello 1 1 swipe 0 0 2 1\n" + level),
                testing::HasSubstr("guide, step 1"));
    EXPECT_THAT(errorOf("levels/main/0002.txt", "moves 5\nboard\n***\n...\n"),
                testing::HasSubstr("0002.txt: no win objectives set"));
    // The unchanged level builds, so the errors above came from what was added to it or left out.
    EXPECT_EQ(errorOf("levels/main/0003.txt", level), "");
}

TEST_F(ContentBuildTest, ChecksLevelsOfTheEditor) {
    const auto build = [&](const std::string& text) -> std::string {
        // Turns the text into the binary form, so that the build meets a finished level instead of
        // one that it converts itself. The same checks must apply to both, and errors must name
        // the .bytes file.
        const auto level = Puzzle::DataSerializer::Serialize(Puzzle::Match3::ReadLevelText(text).get());
        Write("levels/main/0001.bytes", std::string(level.begin(), level.end()));
        try {
            ContentBuild::Build(content, built);
        } catch (const std::exception& error) {
            return error.what();
        }
        // A valid binary level must arrive byte for byte as it was written.
        EXPECT_EQ(Files::Read((built / "levels/main/0001.bytes").string()),
                  Files::Read((content / "levels/main/0001.bytes").string()));
        return "";
    };
    const std::string level = "moves 5\ngoal 3 red\nboard\n***\n...\n";
    EXPECT_EQ(build(level), "");
    EXPECT_THAT(build("guide Move says hello 1 1 swipe 0 0 2 1\n" + level),
                testing::HasSubstr("0001.bytes: guide, step 1"));
    EXPECT_THAT(build("moves 5\nboard\n***\n...\n"), testing::HasSubstr("0001.bytes: no win objectives set"));
}

TEST_F(ContentBuildTest, ListsMissingTextsAndPictures) {
    Write("texts/English.json", R"({"play": "Play", "wait": "Wait"})");
    Write("texts/Russian.json", R"({"play": "Играть"})");
    // Empty files are enough, because the search goes by the names of pictures and does not draw
    // them.
    Write("art/ui/Star.svg", "");
    Write("art/ui/Digits.svg", "");
    Write("templates/ui/Window.json", "{}");
    Write("templates/Shop.json", R"({"template": "ui/Window", "Image": [{"sprite": "ui/Star"}, {"sprite": "ui/Sun"}],
                                     "children": {"Title": {"TermText": {"term": "shp.title"}}}})");
    // None of the icons may be reported: Digits.svg exists and a number can follow its name,
    // ui/Tap is also a key of `sounds`, and art has no folder x. The NotificationKey is not
    // reported either, although no language has a text for it.
    Write("configs/Cup.json", R"({"Reminders": [{"NotificationKey": "cup", "TitleKey": "play", "TextKey": "cupp.text"}],
                                  "icons": ["ui/Digits 7", "ui/Tap", "x/Star", "../Lamp"], "sounds": {"ui/Tap": {}}})");
    Write("levels/main/0001.txt", "guide Goal says guide_gaol 1 1\nmoves 5\ngoal 3 red\nboard\n***\n...\n");
    EXPECT_THAT(ContentBuild::MissingNames(content),
                testing::UnorderedElementsAre("Russian has no text \"wait\"",
                                              "templates/Shop.json: there is no picture \"ui/Sun\"",
                                              "templates/Shop.json: no language has the text \"shp.title\"",
                                              "configs/Cup.json: no language has the text \"cupp.text\"",
                                              "levels/main/0001.txt: no language has the text \"guide_gaol\""));

    std::string texts = R"({"play": "Play", "wait": "Wait")";
    // English now has 102 keys and Russian has one of them, so 101 are missing. The summary covers
    // 91, which leaves 10 named one by one. With the summary and the 4 other messages, that makes
    // 15 lines, below the limit of 20.
    for (int i = 0; i < 100; ++i) texts += ", \"" + std::to_string(i) + "\": \"\"";
    Write("texts/English.json", texts + "}");
    EXPECT_THAT(
        ContentBuild::MissingNames(content),
        testing::AllOf(testing::SizeIs(testing::Lt(20u)), testing::Contains("Russian has no text for 91 more keys")));
}
