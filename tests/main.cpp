#include <gmock/gmock.h>

#include <cstdlib>
#include <ctime>

/// Runs all tests of a program, on every machine with the same settings: the simulated device shows English texts and
/// is in the time zone UTC, and a `LocalServer` is reached without a proxy. `DeviceZone` selects another time zone.
int main(int argumentCount, char** arguments) {
    setenv("LC_ALL", "C", 1);
    setenv("TZ", "UTC0", 1);
    tzset();
    setenv("no_proxy", "127.0.0.1", 1);
    testing::InitGoogleMock(&argumentCount, arguments);
    return RUN_ALL_TESTS();
}
