#pragma once

#include "base/Random.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdint>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

/// Runs `act` in a process that is killed when it is about to enter its system call number `last`. Answers whether it
/// came to its end before that.
template <class Act>
bool RunUntilSystemCall(int last, Act act) {
    static std::uint64_t processes = 0;
    ++processes;
    const pid_t child = fork();
    if (child == 0) {
        Base::RepeatSeeds(processes); // else each would find the names that the last one has given
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(2);
        raise(SIGSTOP);
        act();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    for (int stops = 0; WIFSTOPPED(status) && stops < 2 * last - 1; ++stops) { // each call stops at both its ends
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
    }
    if (WIFSTOPPED(status)) {
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return false;
    }
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "the writing process could not be watched";
    return true;
}
