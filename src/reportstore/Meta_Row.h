#pragma once

#include <QObject>

/// A mark on a row of an exported table: a total, for instance, and of which dimension.
class Q_DECL_EXPORT Meta_Row : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString Dimension MEMBER Dimension)
    Q_PROPERTY(DataRowType RowType MEMBER RowType)
    Q_PROPERTY(int RowNumber MEMBER RowNumber)
public:
    enum DataRowType : int { Other = 1, Subtotal, Total, Unknown, Header };
    Q_ENUM(DataRowType)
    using QObject::QObject;

    QString Dimension; ///< "D" and its depth
    DataRowType RowType{};
    int RowNumber = 0; ///< the captions are row 1

    /// Reads a line of the meta file.
    Q_INVOKABLE void Add(const QString &strProperties);
    int Depth() const;
};
