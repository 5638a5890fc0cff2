import type { CaptionSpeaker } from "#bridge";
import { failureText } from "#lib/backend/errors";
import { createId } from "#lib/ids";
import { CAPTION_PROCESSOR_NAME, type FlushRequest, type WorkletMessage } from "../../worklets/messages";
import { audioLevel, downsampleAudio, floatToPcm16, mixToMono } from "../../worklets/pcm";
import workletUrl from "../../worklets/realtimeCaptionProcessor?worker&url";
import type { LiveRun } from "../context";
import { createSilentContext } from "./silentContext";

const CAPTION_SCRIPT_PROCESSOR_FRAMES = 1024;
const WORKLET_FLUSH_TIMEOUT_MS = 120;
const ANALYSER_FRAMES = 256;

export interface LaneAudioGraph {
  /** Has both lanes hand over the audio that they still hold. */
  flushProcessing(): Promise<void>;
  close(): void;
}

/** A chunk of one lane with its level, and how loud both lanes are at this moment. */
type HearChunk = (
  lane: CaptionSpeaker,
  chunk: Uint8Array,
  level: number,
  levels: Record<CaptionSpeaker, number>,
) => void;

/** `level` is the one at which the chunk was made. */
type Emit = (chunk: Uint8Array, level: number) => void;

interface Processor {
  node: AudioNode;
  flush(): Promise<void>;
}

async function createWorkletProcessor(audioContext: AudioContext, emit: Emit) {
  await audioContext.audioWorklet.addModule(workletUrl);
  const shape = { numberOfInputs: 1, numberOfOutputs: 1, outputChannelCount: [1] };
  const node = new AudioWorkletNode(audioContext, CAPTION_PROCESSOR_NAME, shape);
  const flushes = new Map<string, () => void>();
  node.port.onmessage = ({ data }: MessageEvent<WorkletMessage>) => {
    if (data.type === "audio-chunk") emit(new Uint8Array(data.chunk), data.level);
    else flushes.get(data.requestId)?.();
  };
  const flush = () =>
    new Promise<void>((resolve) => {
      const request: FlushRequest = { type: "flush", requestId: createId() };
      const done = () => {
        clearTimeout(timer);
        flushes.delete(request.requestId);
        resolve();
      };
      const timer = setTimeout(done, WORKLET_FLUSH_TIMEOUT_MS);
      flushes.set(request.requestId, done);
      node.port.postMessage(request);
    });
  return { node, flush };
}

/** On the page's own thread, where a worklet can't be had. */
function createScriptProcessor(audioContext: AudioContext, emit: Emit): Processor {
  const node = audioContext.createScriptProcessor(CAPTION_SCRIPT_PROCESSOR_FRAMES, 1, 1);
  node.onaudioprocess = ({ inputBuffer: block }) => {
    const channels = Array.from({ length: block.numberOfChannels }, (_, at) => block.getChannelData(at));
    const mono = mixToMono(channels);
    emit(floatToPcm16(downsampleAudio(mono, audioContext.sampleRate)), audioLevel(mono));
  };
  return { node, flush: async () => {} };
}

function listenTo(audioContext: AudioContext, stream: MediaStream) {
  const source = audioContext.createMediaStreamSource(stream);
  const analyser = new AnalyserNode(audioContext, { fftSize: ANALYSER_FRAMES });
  source.connect(analyser);
  const samples = new Float32Array(ANALYSER_FRAMES);
  const analyserLevel = () => {
    analyser.getFloatTimeDomainData(samples);
    return audioLevel(samples);
  };
  return { source, analyserLevel };
}

/** One audio context for both lanes, which turns their streams into caption audio. */
export async function buildLaneAudioGraph(run: LiveRun, hear: HearChunk): Promise<LaneAudioGraph> {
  if (typeof AudioContext === "undefined") {
    throw new Error("Audio processing is not available in this environment.");
  }
  const audioContext = createSilentContext();
  let isClosed = false;
  const close = () => {
    isClosed = true;
    // One that is closed already refuses.
    audioContext.close().catch(() => {});
  };

  try {
    const lanes = {
      candidate: listenTo(audioContext, run.micStream),
      interviewer: listenTo(audioContext, run.systemStream),
    };
    // A graph runs only while it leads to an output. Where that is a loudspeaker, nothing must be heard there.
    const muteGainNode = new GainNode(audioContext, { gain: 0 });
    muteGainNode.connect(audioContext.destination);

    const connect = async (lane: CaptionSpeaker): Promise<Processor> => {
      const emit: Emit = (chunk, level) => {
        if (isClosed) return;
        const { candidate, interviewer } = lanes;
        const levels = { candidate: candidate.analyserLevel(), interviewer: interviewer.analyserLevel() };
        // A busy page gets its chunks late: by the present level alone, words spoken meanwhile would count as silence.
        hear(lane, chunk, Math.max(level, levels[lane]), levels);
      };
      const processor = await createWorkletProcessor(audioContext, emit).catch((error) => {
        const reason = failureText(error, "no audio worklet");
        console.warn(`[Copilot captions] The ${lane} lane falls back to the script processor: ${reason}`);
        return createScriptProcessor(audioContext, emit);
      });
      lanes[lane].source.connect(processor.node).connect(muteGainNode);
      return processor;
    };
    const processors = await Promise.all([connect("candidate"), connect("interviewer")]);
    await audioContext.resume();
    const flushProcessing = async () => void (await Promise.all(processors.map(({ flush }) => flush())));
    return { flushProcessing, close };
  } catch (error) {
    close();
    throw error;
  }
}
