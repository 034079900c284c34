/*
 * Sets up an `Input` for searching, with a glyph before the text and a clear button after it. The
 * placeholder doubles as the field's accessible name.
 */
import { IconButton } from '../actions/IconButton';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { Input, type InputProps } from './Input';

type SearchInputProps = Pick<InputProps, 'value' | 'onChangeText' | 'autoCorrect'> & {
  placeholder: string;
  clearLabel: string;
  onClear: () => void;
};

/** Searches while somebody types, and can be emptied with one tap. */
export function SearchInput({ placeholder, clearLabel, onClear, ...entry }: SearchInputProps) {
  const { colors } = useTheme();
  // With an empty value the end adornment is false, not null, so `Input` keeps the same right
  // padding when the button comes and goes.
  return (
    <Input
      accessibilityLabel={placeholder}
      placeholder={placeholder}
      startAdornment={<Icon name="search" size={20} color={colors.textSecondary} />}
      endAdornment={entry.value !== '' && <IconButton icon="close" accessibilityLabel={clearLabel} onPress={onClear} />}
      {...entry}
    />
  );
}
