#pragma once

#include <QList>
#include <QString>

/// One look at the user's running programs of the family. Only those count that were started
/// from the installation or work in the program folder.
class ProcessScan {
public:
    /// Up to MetaTagTool they block; the others only serve them, and may be ended.
    enum Code { None, Scheduler, MainProgram, PageCodeTool, LinkTool, MetaTagTool, Host, NameServer };

    ProcessScan(const QString &prefix, const QString &programFolder);

    /// Gives blocking programs time to end, and ends the serving ones that they leave behind.
    static Code WaitForPrograms(const QString &prefix, const QString &programFolder);

private:
    void ClassifyProcess(int id, const QString &prefix, const QString &programFolder);

    Code m_code = None; ///< the lowest that was met
    QList<int> m_endable;
};
