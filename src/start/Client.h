#pragma once
#include <future>

/// The whole game, for whoever gives it a window or a test: what it needs before its first scene, and one turn of its loop.
namespace Client {

inline constexpr const char *NAME = "Gravemoor", *VERSION = "1.0.0";

/// Takes the content that came with the program, on another thread: the window may open meanwhile.
std::future<void> Load();
/// Throws when that content is broken.
void Start(std::future<void> loading = Load());
/// Input, one frame and its picture, in the open window.
void RunFrame();
/// Ends every task, object and connection, at once. It may be started again.
void Stop();

}  // namespace Client
