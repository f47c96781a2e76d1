"""A simple client for the tests. It uses only the standard library."""

from __future__ import annotations

import gzip
import json
import os
import subprocess
from hashlib import md5
from http.client import HTTPConnection
from socket import socket
from typing import IO, Any

FOLDER = os.path.dirname(os.path.dirname(os.path.realpath(__file__)))
with open(f"{FOLDER}/world.json", encoding="utf-8") as _file:
    WORLD = json.load(_file)


class Server:
    """The server in its own process. Its clock starts at noon."""

    def __init__(self, *arguments: str, is_controlled: bool = True, secret: str = "",
                 listener: socket | None = None, errors: IO[str] | None = None) -> None:
        alone = [] if "--seed" in arguments else ["--alone"]
        place = ["--port", "0"] if listener is None else ["--listener", str(listener.fileno())]
        self.process = subprocess.Popen(
            [f"{FOLDER}/server", *place, "--time", "today+12h", *["--control"] * is_controlled, *alone, *arguments],
            stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=errors, text=True,
            pass_fds=[listener.fileno()] if listener else [])
        self.process.stdin.write(f"{secret}\n")
        self.process.stdin.close()
        self.port = int(self.next_word())

    def next_word(self) -> str:
        """Returns the next line that the server prints. The first line contains its port."""
        return self.process.stdout.readline().strip()

    def memory(self) -> int:
        """Returns the memory that the server uses, in KiB."""
        with open(f"/proc/{self.process.pid}/status", encoding="utf-8") as status:
            return next(int(line.split()[1]) for line in status if line.startswith("VmRSS"))

    def kill(self) -> None:
        self.process.kill()
        self.process.stdout.close()
        self.process.wait(10)

    def stop(self) -> int:
        """Ends the server and returns its exit code. Can be called twice."""
        self.process.terminate()
        self.process.stdout.close()
        return self.process.wait(10)

    def control(self, method: str, name: str, sent: Any = None) -> Any:
        status, body = self.request(method, f"/control/{name}", {}, json.dumps(sent).encode())
        answer = json.loads(body)
        if status != 200:
            raise AssertionError(answer)
        return answer

    def request(self, method: str, path: str, headers: dict[str, str],
                body: bytes) -> tuple[int, bytes]:
        connection = HTTPConnection("127.0.0.1", self.port, timeout=10)
        try:
            connection.request(method, path, body, {"Accept-Encoding": "gzip", **headers})
            response = connection.getresponse()
            data = response.read()
            if response.getheader("Content-Encoding") == "gzip":
                data = gzip.decompress(data)
            return response.status, data
        finally:
            connection.close()


class Fault(Exception):
    def __init__(self, code: int, message: str) -> None:
        super().__init__(f"{code}: {message}")
        self.code = code


class Client:
    """A client that can sign in and send requests."""

    def __init__(self, server: Server) -> None:
        self.server = server
        self.user = self.key = self.seed = self.session = ""
        self.last_request = 0
        self.revision = 0
        self.state: dict[str, Any] = {}

    def side_service(self, path: str, method: str, sent: Any) -> Any:
        _, body = self.server.request(
            "POST", path, {"client-ver": "1", "server-method": method}, json.dumps(sent).encode())
        return parse(body.decode())

    def authenticate(self, language: str = "en-US") -> None:
        """Logs in on an English device that knows no account. `language` is the one that the player has chosen."""
        answer = self.side_service("/auth", "AuthenticateExtended", {
            "a": 25, "c": "1", "l": language,
            "o": {"d": {"l": [], "g": "device"}, "dd": {"ot": 0, "nm": 1, "l": "en-US"}}})
        block = answer["a"][0]["r"]["u"]
        self.user = f"um{block['g']['c']['i']}"
        self.key, self.seed = answer["o"]["s"]["a"], answer["o"]["s"]["s"]

    def sign_in(self, known_hashes: list[str] | None = None) -> dict[str, Any]:
        self.authenticate()
        answer = self.send("SignIn2", {"s": {"a": 0}, "f": [], "cn": 0, "t": 0.0,
                                       "h": known_hashes or []})
        self.session = answer["l"]["k"]
        self.state = answer["l"]["u"]["g"]
        self.revision = self.state["r"]
        return answer

    def call(self, method: str, sent: Any, retry_of: int | None = None) -> Any:
        return self.send(method, sent, retry_of)

    def send(self, method: str, sent: Any, retry_of: int | None = None) -> Any:
        """Sends a signed request. Each new request has the next id, and a retry has the id of the first try."""
        body = json.dumps(sent, separators=(",", ":")).encode()
        seed = method + self.user + self.key
        signature = md5(WORLD["RequestSignaturePreSeed"].encode() + body + seed.encode())
        headers = {
            "client-ver": "1", "server-method": method, "locale-name": "en-US",
            "client-type": "Mobile", "signin-session": self.session, "signin-userId": self.user,
            "signin-authKey": self.key, "signin-authSeed": self.seed,
            "sign-code": signature.hexdigest()}
        if retry_of is None:
            self.last_request += 1
        else:
            headers["retry-number"] = "1"
        headers["request-id"] = str(retry_of or self.last_request)
        _, answer = self.server.request("POST", "/segment.ashx", headers, body)
        if answer.startswith(b"e"):
            return parse(answer.decode())
        json_part, _, signed = answer.rpartition(b"!")
        expected = md5(WORLD["ResponseSignaturePreSeed"].encode() + json_part + seed.encode())
        if signed.decode() != expected.hexdigest():
            raise ValueError("Invalid response signature")
        return json.loads(json_part)

    def act(self, method: str, value: Any = None, retry_of: int | None = None,
            **envelope: Any) -> dict[str, Any]:
        """Sends an action of the player. Stores the revision and the state from the answer."""
        sent = {"r": self.revision, "t": 0, "q": [], "j": 0, "v": 0, "sm": [], **envelope}
        if value is not None:
            sent["o"] = value
        answer = self.send(method, sent, retry_of)
        self.revision = answer["v"]
        self.state = answer.get("g", self.state)
        return answer

    def refresh(self, **envelope: Any) -> dict[str, Any]:
        return self.act("AutoRefresh", chat={"s": 0, "i": 0, "r": []}, **envelope)


def resources(**amounts: float) -> dict[str, float]:
    """Returns all nine amounts, as the client always sends them."""
    return {name: amounts.get(name, 0) for name in ("g", "m", "u", "t", "c", "b", "i", "p", "fp")}


def parse(text: str) -> Any:
    if text.startswith("e"):
        fault = json.loads(text[1:])
        raise Fault(fault["c"], fault["m"])
    return json.loads(text)
