/*
 * Flattens the children into rows and puts a line before each row but the first.
 * `Children.toArray` drops null, undefined and booleans, and the filter drops empty strings, so a
 * row left out by a condition leaves no stray line.
 */
import { Children, Fragment, isValidElement, type PropsWithChildren, type ReactNode } from "react";
import { StyleSheet, View, type ViewStyle } from "react-native";

/** Rows inside a fragment count as separate rows. */
const rowsOf = (children: ReactNode): ReactNode[] =>
  Children.toArray(children).flatMap((row) =>
    isValidElement<PropsWithChildren>(row) && row.type === Fragment
      ? rowsOf(row.props.children)
      : [row],
  );

type Props = { lineStyle: ViewStyle; children: ReactNode };

/** Rows with lines between them. */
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
