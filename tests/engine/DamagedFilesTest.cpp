/*
 * Builds small intact samples in memory, among them pictures, packed data, JSON and marked-up
 * text, and passes them all to Fuzz::ReadDamaged, which does the actual checking.
 */
#include "engine/drawing/PictureFile.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "fuzz/Fuzz.h"

#include <gtest/gtest.h>

TEST(DamagedFiles, AreRejectedOrReadUpToTheDamage) {
    Engine::Texture picture(9, 7);
    // The remainder keeps the row inside the height of 7: column 8 goes to row 1.
    for (int x = 0; x < 9; ++x) picture.SetPixel(x, x % 7, {1, float(x) / 9, 0, 0.5f});
    std::vector<Fuzz::File> files;
    // The literals are wrapped in std::string because a braced list in a loop needs elements of
    // one type.
    for (const std::string& intactFile :
         {Engine::ToPng(picture), Engine::ToJpeg(picture),
          Engine::Pack("A save, a save, a save", Engine::Packing::Gzip),
          Engine::Archive::Pack({{"a/one", "one of the files, of the files"}, {"two", ""}}),
          std::string(R"({"name": "Ann", "scores": [1, -2.5, 1e30, null, true], "more": {"name": "\u0416"}})"),
          std::string(
              "<b>Ann</b> and <color=#FF0000>שלום 12 עולם</color>\nhave <material=\"TextOnDim\">won</material>")})
        files.emplace_back(intactFile.begin(), intactFile.end());
    Fuzz::ReadDamaged(files);
}
