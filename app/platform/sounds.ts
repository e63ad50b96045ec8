import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';

export interface Sound {
  /** Plays the sound from the start. If the player fails, it is set up again for the next call. */
  play: () => void;
  release: () => void;
}

/** Makes sounds audible on a muted device, without interrupting those of other apps. */
export function mixWithOtherSounds(): void {
  setAudioModeAsync({ playsInSilentMode: true, interruptionMode: 'mixWithOthers' }).catch(() => undefined);
}

export function createSound(source: number | string): Sound {
  const player = createAudioPlayer(source);
  player.volume = 1;
  const play = async (): Promise<void> => {
    await player.seekTo(0);
    player.play();
  };
  return {
    play: () => void play().catch(() => player.replace(source)),
    release: () => player.remove(),
  };
}
