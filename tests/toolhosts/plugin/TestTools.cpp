// Tools that do no work of their own: they note each call in the application's property "calls",
// and have a button for each event.

#include "toolhosts/windows/ToolControls.h"

#include <QApplication>
#include <QFile>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
void Note(const QString &call)
{
    qApp->setProperty("calls", qApp->property("calls").toStringList() << call);
}

void AddButton(QWidget *control, const QString &name, const std::function<void()> &event)
{
    auto *button = new QPushButton(name);
    button->setObjectName(name);
    (control->layout() ? control->layout() : new QVBoxLayout(control))->addWidget(button);
    QObject::connect(button, &QPushButton::clicked, control, event);
}

template <class Control> class Mission : public Control {
public:
    explicit Mission(typename Control::Events &window)
        : m_window(window)
    {
        AddButton(this, u"close"_s, [this] { m_window.CloseClick(); });
    }
    QString FileName() const override { return m_file; }
    void SaveMission() override { Note(u"save"_s); }
    void SaveMissionAs() override { Note(u"save as"_s); }
    void StartMission() override { SetRunning(true); }
    void StopMission() override { SetRunning(false); }
    void ViewResults() override { Note(u"results"_s); }
    void QueryUnload(bool &Cancel) override { Cancel = m_running && m_script.isEmpty(); }

protected:
    bool Open(const QString &path)
    {
        QFile file(path);
        m_script = file.open(QIODevice::ReadOnly) ? file.readAll() : "damaged";
        m_file = path;
        m_window.SetCaption(path.section(u'/', -1));
        return m_script != "damaged";
    }
    virtual void SetRunning(bool running) = 0;

    typename Control::Events &m_window;
    QString m_file;
    QByteArray m_script; ///< the mission's file tells how its run goes
    bool m_running = false;
};

class TagEditor : public Mission<TagsmithCtl> {
public:
    using Mission::Mission;
    void NewMission() override { Note(u"new"_s); }
    bool OpenMission(const QString &path) override { return Open(path); }
    void SetModified(bool) override { Note(u"unmodified"_s); }
    bool ShowFromDuplicateFinder(const QString &File, int) override { return !(m_page = File).isEmpty(); }
    QString PageFile() const override { return m_page; }
    bool PageUnchanged() const override { return false; }
    int MinWidth() const override { return 6000; }
    int MinHeight() const override { return 4000; }

private:
    void SetRunning(bool running) override { m_window.SetState(m_running = running); }
    QString m_page;
};

class TagFinder : public TSDuplicateTagFinderCtl {
public:
    explicit TagFinder(Events &window)
    {
        AddButton(this, u"edit"_s, [&window] { window.EditFile(qApp->property("page").toString(), 1); });
    }
    int MissionType() const override { return m_type; }
    void SetMissionType(int type) override { m_type = type; }
    void DataChanged(const QString &File) override { Note(u"changed "_s + File); }
    void QueryUnload(bool &) override { }
    int MinWidth() const override { return 6000; }
    int MinHeight() const override { return 4000; }

private:
    int m_type = 0;
};

class PageCode : public Mission<MissionUI> {
public:
    using Mission::Mission;
    void InitControl() override { }
    void NewMission() override { Note(u"new"_s); }
    bool OpenMissionFile(const QString &path) override { return Open(path); }
    bool IsRunning() const override { return m_running; }
    bool CanViewResults() const override { return !m_running; }

private:
    void SetRunning(bool running) override
    {
        m_running = running;
        m_window.StateChanged();
    }
};

class LinkCheck : public Mission<TethermarkCtl> {
public:
    using Mission::Mission;
    bool OpenMissionFile(const QString &path) override { return Open(path); }
    void RunMission() override
    {
        SetRunning(true);
        QTimer::singleShot(0, this, [this] {
            m_script == "closed by hand" ? m_window.CloseClick() : m_window.MissionComplete();
        });
    }
    void CheckWebPage(const QString &path) override { Note(u"check "_s + path); }
    void PauseMission() override { (m_paused = !m_paused) ? m_window.Paused() : m_window.Resumed(false); }
    void SetModified(bool) override { Note(u"unmodified"_s); }
    int MinWidth() const override { return 6000; }
    int MinHeight() const override { return 4000; }

private:
    void SetRunning(bool running) override { m_window.SetState(m_running = running); }
    bool m_paused = false;
};
} // namespace

class TestTools : public QObject, public TagsmithApp, public CloakwellApp, public TethermarkApp {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "TestTools")
    Q_INTERFACES(TagsmithApp CloakwellApp TethermarkApp)

    double Version() const override { return qEnvironmentVariable("TOOL_VERSION").toDouble(); }
    void SetCallBack(ICtlEvents &) override { }
    bool IsSetUp() const override { return true; }
    void SetProgramPath(const QString &) override { }
    void SetEditorPath(const QString &) override { }
    void SetPageExtensions(const QString &extensions) override
    {
        qApp->setProperty("extensions", extensions);
    }
    void ShowConnectionSettings() override { Note(u"connection"_s); }
    TagsmithCtl *MakeControl(TagsmithCtl::Events &window) override { return new TagEditor(window); }
    TSDuplicateTagFinderCtl *MakeFinder(TSDuplicateTagFinderCtl::Events &window) override
    {
        return new TagFinder(window);
    }
    MissionUI *MakeControl(MissionUI::Events &window) override { return new PageCode(window); }
    TethermarkCtl *MakeControl(TethermarkCtl::Events &window) override { return new LinkCheck(window); }
};

#include "TestTools.moc"
