#pragma once

/// Where the client begins, and where it begins anew.
class ClientBootstrap {
public:
    /// Before the first frame.
    static void Start();
    /// Back to a fresh start, at the end of this frame: no task, object or service of before goes on.
    static void SoftReset();
    /// All services, without entering a game state. Most of them live in the first scene.
    static void BindServiceProviders();
    /// Once no task and no object is left that could use them.
    static void EndServices();

private:
    static void FirstTimeInit();
    static void LoadFirstScene();
    static void Init();
};
