#pragma once
#include "base/Std.h"

/// 32 lower-case hexadecimal digits.
std::string md5(std::string_view text);
/// 64 lower-case hexadecimal digits.
std::string sha256(std::string_view text);
/// Hexadecimal text of random bytes that nobody can guess.
std::string randomToken(int bytes = 16);

/// Whether the holder of the private key signed exactly these bytes. Key as PEM text (Ed25519).
bool verifySignature(const std::string& publicKey, std::string_view bytes, std::string_view signature);
std::string sign(const std::string& privateKey, std::string_view bytes);
