/*
 * Checks how tables written as text become merge data: cells are split, files are read line by
 * line, festive names are mapped to item chains, and rows of offers fill the bank. The tests that
 * need a file write a small one to a path from OwnFolder(), read it back and remove it, so they
 * depend on no shipped table.
 */
#include "merge/rules/Spreadsheets.h"

#include "merge/rules/BankConfig.h"
#include "tests/OwnFolder.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace MergeGame;
using namespace MergeGame::Utils;
using testing::ElementsAre;

TEST(Spreadsheets, AreReadLineByLine) {
    using enum SplitOptions;
    EXPECT_THAT(CSVParseUtility::ParseRowsToArray("a,,b", None), ElementsAre("a", "", "b"));
    EXPECT_THAT(CSVParseUtility::ParseRowsToArray("a,,b", RemoveEmptyEntries), ElementsAre("a", "b"));
    EXPECT_THAT(CSVParseUtility::ParseToIntArray("3/5/8", None), ElementsAre(3, 5, 8));
    EXPECT_THAT(CSVParseUtility::ParseToIntArray("", None), ElementsAre());
    EXPECT_THROW(CSVParseUtility::ParseToIntArray("3/x", None), std::invalid_argument);

    const std::string path = OwnFolder("table");
    // The temporary stream is destroyed at the end of the statement, which flushes and closes the
    // file before it is read.
    std::ofstream(path) << "head\r\none\n\nthree";
    std::vector<std::string> lines;
    FileUtility::ReadFileByLines([&](const std::string& line) { lines.push_back(line); }, path, 1);
    EXPECT_THAT(lines, ElementsAre("one", "", "three"));
    // The length 8 is needed because the text contains zero bytes. FE FF announces big-endian
    // order, so 04 22 is U+0422, the Cyrillic Т.
    std::ofstream(path) << std::string("\xFE\xFF\x04\x22\0\n\0a", 8); // as UTF-16
    // The list is not cleared, so these two lines follow the three from the first read.
    FileUtility::ReadFileByLines([&](const std::string& line) { lines.push_back(line); }, path, 0);
    std::filesystem::remove(path);
    EXPECT_THAT(lines, ElementsAre("one", "", "three", "Т", "a"));
    EXPECT_THROW(FileUtility::ReadFileByLines({}, path, 0), std::runtime_error);
}

TEST(Spreadsheets, MapFestiveNamesToChains) {
    const auto chain = [](const char* name, MergeSkinType skin = MergeSkinType::Christmas) {
        return QuestsObjectTypeUtility::FromVisualToEnum(name, skin);
    };
    EXPECT_EQ(chain("Елочные Игрушки"), ObjectType::DefaultObject13Jewellery);
    EXPECT_EQ(chain("Елочные_Игрушки"), ObjectType::DefaultObject13Jewellery);
    EXPECT_THROW(chain("носок"), std::logic_error);
    EXPECT_THROW(chain("Носок", MergeSkinType::Default), std::logic_error);
}

TEST(Spreadsheets, ImportPricesOfTheBank) {
    const std::string path = OwnFolder("bank");
    std::ofstream(path) << "name,stage,price\nСнеговик,T3,250\nНосок,Т1,40";
    BankConfig bank;
    bank.ParseQuestsFromFile(path, 3);
    std::filesystem::remove(path);
    ASSERT_EQ(bank.SmallBundles.size(), 2u);
    EXPECT_EQ(bank.SmallBundles[0].objectBundleItems.Type, ObjectType::DefaultObject9Keys);
    // T3 becomes 2 here, but T5 of the booster below becomes 2 as well: the stage is not the
    // number minus one for all chains.
    EXPECT_EQ(bank.SmallBundles[0].objectBundleItems.stage, 2);
    EXPECT_THAT(bank.SmallBundles[0].pricesProgression, ElementsAre(250, 250, 250));
    // The ids count from 1 and leave out the header, so the second offer gets the 2.
    EXPECT_EQ(bank.SmallBundles[1].id, "bank_item_2");
    EXPECT_EQ(bank.SmallBundles[1].objectBundleItems.stage, 0);

    // Both are only filled by GetObjectInfo(), so they must not be read before a call has returned
    // true.
    ObjectType type;
    int stage;
    EXPECT_TRUE(BankConfigParser::GetObjectInfo("Бустер времени Т5", type, stage));
    EXPECT_EQ(std::pair(type, stage), std::pair(ObjectType::DefaultObject7Accelerators, 2));
    EXPECT_TRUE(BankConfigParser::GetObjectInfo("ключ т1", type, stage));
    EXPECT_EQ(std::pair(type, stage), std::pair(ObjectType::DefaultObject9Keys, 0));
    EXPECT_FALSE(BankConfigParser::GetObjectInfo("ключ", type, stage));
    EXPECT_TRUE(BankConfigParser::IsEnergy("30 Энергия"));
}
