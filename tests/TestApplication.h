#pragma once

#include "base/DateTime.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "tests/OwnFolder.h"
#include "tests/Print.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

/// Application for tests. Its saved data lies in a temporary folder, which the destructor deletes. Random numbers are
/// the same in each run; set the environment variable CHANCE to a number for others. The clock stands still between
/// frames of a given length, so the speed of the machine changes nothing.
struct TestApplication : Engine::Application {
    static std::string Folder() { return OwnFolder("sdk_tests"); }

    explicit TestApplication(std::string contentFolder = Folder() + "/content")
        : Application({.contentFolder = std::move(contentFolder), .dataFolder = Folder()}) {
        random = Base::Random(Seed());
        clock.BeginFrame(0);                                                                // simulated from here on
        clock.SetUtcTicks((clock.UtcNow().Date() + Base::TimeSpan::FromHours(12)).Ticks()); // noon of today
        device.openPage = [](auto&) { return true; };
    }
    ~TestApplication() {
        Quit(); // may still write files
        std::filesystem::remove_all(Folder());
    }

    /// Runs frames of `frame` seconds until `done()` returns true, and returns their number. Throws after 10 minutes of
    /// real time: less could fail a test whose server is slow because the machine is busy.
    template <class Done>
    int RunUntil(Done done, double frame = 0) {
        int frames = 0;
        for (const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(10); !done(); ++frames) {
            RunFrame(frame);
            if (std::chrono::steady_clock::now() > deadline) throw std::runtime_error("RunUntil() waited too long");
        }
        return frames;
    }

private:
    /// Returns the seed of the application's random numbers. Seeds of other objects restart with each test, not with
    /// each application: two applications in one test are two devices, and must not draw the same ids.
    static std::uint64_t Seed() {
        static const char* const requestedSeed = std::getenv("CHANCE");
        static const testing::TestInfo* lastTest = nullptr;
        const std::uint64_t seed = requestedSeed ? std::strtoull(requestedSeed, nullptr, 10) : 1;
        const testing::TestInfo* const currentTest = testing::UnitTest::GetInstance()->current_test_info();
        if (!lastTest || lastTest != currentTest) Base::RepeatSeeds(seed);
        lastTest = currentTest;
        return seed;
    }

    /// Fails the test when saved data was changed without being marked for saving: if the game is killed, such a change
    /// is lost.
    Base::Connection unmarkedChanges = Engine::Log::Written().Subscribe([](auto, const std::string& text, auto&) {
        if (text.ends_with(" was changed and not marked for saving")) ADD_FAILURE() << text;
    });
};
