#pragma once
#include "server/Settings.h"

#include <httplib.h>

class Server;

/// Offers a server over HTTP: POST /enter_tollgate with the body as text. Whatever goes wrong, the answer has
/// status 200 and tells it as JSON.
class HttpService {
public:
    /// Opens the port of the settings; 0 takes a free one.
    explicit HttpService(const Settings& settings);
    int port() const { return mPort; }

    /// Serves until another thread stops it.
    void run(Server& server);
    void stop();

private:
    httplib::Server mHttp;
    int mPort;
};
