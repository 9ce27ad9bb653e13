/*
 * Makes writing fail for real while a guard is in scope, either by the process's limit on file
 * size or by taking away the right to write in a folder.
 */
#pragma once
#include <csignal>
#include <filesystem>
#include <linux/capability.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

/// While it lives, this program can't write a byte into any file.
class FullDisk {
public:
    FullDisk() {
        getrlimit(RLIMIT_FSIZE, &_before);
        // Only the soft limit drops to 0; with the hard one untouched, any user may raise it
        // again.
        rlimit nothing{0, _before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &nothing);
    }
    FullDisk(const FullDisk&) = delete;
    ~FullDisk() {
        // The limit goes back first, while the signal is still ignored.
        setrlimit(RLIMIT_FSIZE, &_before);
        std::signal(SIGXFSZ, _handler);
    }

private:
    rlimit _before;
    // Set before the constructor's body runs. Unless ignored, this signal would end the program at
    // the first write instead of letting it fail.
    void (*_handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

/// While it lives, this thread can change nothing in the folder, even as the administrator.
class ReadOnlyFolder {
public:
    explicit ReadOnlyFolder(std::filesystem::path folder)
        : _folder(std::move(folder)) {
        SetWritable(false);
    }
    ReadOnlyFolder(const ReadOnlyFolder&) = delete;
    ~ReadOnlyFolder() { SetWritable(true); }

private:
    void SetWritable(bool writable) const {
        namespace fs = std::filesystem;
        fs::perm_options change = writable ? fs::perm_options::add : fs::perm_options::remove;
        fs::permissions(_folder, fs::perms::owner_write, change);
        for (auto& entry : fs::recursive_directory_iterator(_folder))
            fs::permissions(entry, fs::perms::owner_write, change);

        __user_cap_header_struct thread{_LINUX_CAPABILITY_VERSION_3, 0};
        __user_cap_data_struct rights[2];
        syscall(SYS_capget, &thread, rights);
        // The administrator passes over permission bits by this capability. It leaves only the
        // effective set and stays permitted, so it can be taken back.
        rights[0].effective = rights[0].permitted & ~(writable ? 0 : CAP_TO_MASK(CAP_DAC_OVERRIDE));
        syscall(SYS_capset, &thread, rights);
    }

    std::filesystem::path _folder;
};
