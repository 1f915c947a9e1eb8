"""An FTP server on 127.0.0.1 for tests. It prints its port, and serves until its input ends.

ftp_server.py FOLDER [RULE...]

A rule "COMMAND=ANSWER" answers a command line, or every command line that begins so, with
that text; without a text the connection is cut. A rule "-CODE" keeps every such reply back.
A rule "LIST:TEXT" is the listing of every folder, sent as Latin-1.
"""
import logging
import sys
import threading

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer

folder, rules = sys.argv[1], sys.argv[2:]
answers = [rule.split("=", 1) for rule in rules if "=" in rule and not rule.startswith("LIST:")]
silent = tuple(rule[1:] for rule in rules if rule.startswith("-"))
listings = [rule[5:] for rule in rules if rule.startswith("LIST:")]


class Handler(FTPHandler):
    auth_failed_timeout = 0

    def pre_process_command(self, line, cmd, arg):
        for command, answer in answers:
            if line.startswith(command):
                if answer:
                    self.respond(answer)
                else:
                    self.close()
                return
        super().pre_process_command(line, cmd, arg)

    def push(self, s):
        if not (silent and s.startswith(silent)):
            super().push(s)

    def ftp_LIST(self, path):
        if not listings:
            return super().ftp_LIST(path)
        self.push_dtp_data(listings[0].encode("latin-1") + b"\r\n", cmd="LIST")
        return path


logging.basicConfig(level=logging.ERROR)
authorizer = DummyAuthorizer()
authorizer.add_user("user", "secret word", folder, perm="elradfmwMT")
authorizer.add_user("reader", "secret word", folder, perm="elr")
authorizer.add_user("Anonymous", "guest@example.com", folder)
Handler.authorizer = authorizer
server = FTPServer(("127.0.0.1", 0), Handler)
print(server.address[1], flush=True)
threading.Thread(target=server.serve_forever, daemon=True).start()
sys.stdin.read()
