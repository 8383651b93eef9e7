import { Children, Fragment, isValidElement, type PropsWithChildren, type ReactNode } from "react";
import { StyleSheet, View, type ViewStyle } from "react-native";

/** The rows of a fragment count like the others. */
const rowsOf = (children: ReactNode): ReactNode[] =>
  Children.toArray(children).flatMap((row) =>
    isValidElement<PropsWithChildren>(row) && row.type === Fragment
      ? rowsOf(row.props.children)
      : [row],
  );

type Props = { lineStyle: ViewStyle; children: ReactNode };

/** Rows with a line between each two. */
export const LinedRows = ({ lineStyle, children }: Props) =>
  rowsOf(children)
    .filter((row) => row !== "")
    .map((row, index) => (
      <Fragment key={index}>
        {index > 0 && <View style={[styles.line, lineStyle]} />}
        {row}
      </Fragment>
    ));

const styles = StyleSheet.create({ line: { height: StyleSheet.hairlineWidth } });
