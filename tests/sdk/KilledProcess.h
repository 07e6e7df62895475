#pragma once

#include "base/Random.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdint>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

/// Runs `act` in a child process, and kills the process just before its system call `callNumber`, counted from 1.
/// Returns true if `act` ended before.
template <class Act>
bool RunUntilSystemCall(int callNumber, Act act) {
    static std::uint64_t processes = 0;
    ++processes;
    const pid_t child = fork();
    if (child == 0) {
        Base::RepeatSeeds(processes); // else each child would draw the same random file names
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(2);
        raise(SIGSTOP);
        act();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    for (int stops = 0; WIFSTOPPED(status) && stops < 2 * callNumber - 1; ++stops) { // 2 stops a call: entry and exit
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
    }
    if (WIFSTOPPED(status)) {
        kill(child, SIGKILL);
        waitpid(child, &status, 0);
        return false;
    }
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "the child process can't be traced";
    return true;
}
