#include "base/Files.h"
#include "engine/Updater.h"

#include <cstdio>

/// Signs an update package for the file server that hands it out.
int main(int count, char** arguments) {
    if (count != 4) {
        puts("usage: sign-package PACKAGE.zip VERSION PRIVATE-KEY.pem\n"
             "Writes PACKAGE.ver beside the zip file. Keys: openssl genpkey -algorithm ed25519");
        return 2;
    }
    const auto key = readFile(arguments[3]);
    if (!key) return fprintf(stderr, "cannot read %s\n", arguments[3]), 1;
    signPackage(arguments[1], arguments[2], *key);
}
